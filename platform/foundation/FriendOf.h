#pragma once

// An argument that only class C can make: `void traverseSubnodes(FriendOf<GVisitor>, ...)` is for visitors.
template<class C> class FriendOf {
  friend C;
  FriendOf() {}
public:
  FriendOf(FriendOf const&) = default;
};
