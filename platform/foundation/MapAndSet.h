#pragma once
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <utility>

namespace gfx {

// What crs::Map and crs::Set have in common: an ordered tree, made when something is first put in. One pointer wide; may be moved bytewise.
template<class Tree> class LazyTree {
public:
  using value_type = typename Tree::value_type;
  using key_type = typename Tree::key_type;
  using iterator = typename Tree::iterator;
  using const_iterator = typename Tree::const_iterator;

  LazyTree() = default;
  LazyTree(LazyTree const& other);         // deep
  LazyTree(LazyTree&&) noexcept = default;
  LazyTree& operator=(LazyTree const& other);
  LazyTree& operator=(LazyTree&&) noexcept = default;

  int size() const;
  bool empty() const;
  iterator begin();                        // ascending keys
  iterator end();
  const_iterator begin() const;
  const_iterator end() const;
  iterator find(key_type const& key);
  const_iterator find(key_type const& key) const;
  bool contains(key_type const& key) const;
  const_iterator lower_bound(key_type const& key) const;
  const_iterator upper_bound(key_type const& key) const;
  std::pair<iterator, bool> insert(value_type value);          // .second: it is new. A present one stays
  int erase(key_type const& key);          // how many, 0 or 1
  iterator erase(const_iterator place);    // answers the next one, for erasing on a walk
  void clear();
  void swap(LazyTree& other) noexcept;
  friend bool operator==(LazyTree const& a, LazyTree const& b) { return a.size() == b.size() && (a.empty() || *a.m_tree == *b.m_tree); }

protected:
  Tree& tree();                            // makes it
private:
  Tree& any() const;                       // the tree or an empty one
  std::unique_ptr<Tree> m_tree;
};

}

namespace crs {

template<class K, class Less = std::less<K>> class Set : public gfx::LazyTree<std::set<K, Less>> {};

template<class K, class V, class Less = std::less<K>> class Map : public gfx::LazyTree<std::map<K, V, Less>> {
public:
  V& operator[](K const& key);             // adds a default value when there is none
  V* get(K const& key);                    // null when there is none
  V const* get(K const& key) const;
};

}
