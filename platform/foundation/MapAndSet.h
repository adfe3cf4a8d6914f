#pragma once
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <utility>

namespace gfx {

// What crs::Map and crs::Set have in common: an ordered tree, made when something is first put in. One pointer wide;
// may be moved bytewise.
template<class Tree> class LazyTree {
public:
  using value_type = typename Tree::value_type;
  using key_type = typename Tree::key_type;
  using iterator = typename Tree::iterator;
  using const_iterator = typename Tree::const_iterator;

  LazyTree() = default;
  LazyTree(LazyTree const& other);  // deep
  LazyTree(LazyTree&&) noexcept = default;
  LazyTree& operator=(LazyTree const& other);
  LazyTree& operator=(LazyTree&&) noexcept = default;

  int size() const;
  bool empty() const;
  iterator begin();  // ascending keys
  iterator end();
  const_iterator begin() const;
  const_iterator end() const;
  iterator find(key_type const& key);
  const_iterator find(key_type const& key) const;
  bool contains(key_type const& key) const;
  const_iterator lower_bound(key_type const& key) const;
  const_iterator upper_bound(key_type const& key) const;
  std::pair<iterator, bool> insert(value_type value);  // .second: it is new. A present one stays
  int erase(key_type const& key);                      // how many, 0 or 1
  iterator erase(const_iterator place);                // answers the next one, for erasing on a walk
  void clear();
  void swap(LazyTree& other) noexcept;
  friend bool operator==(LazyTree const& a, LazyTree const& b) {
    return a.size() == b.size() && (a.empty() || *a.m_tree == *b.m_tree);
  }

protected:
  Tree& tree();  // makes it
private:
  Tree& any() const;  // the tree or an empty one
  std::unique_ptr<Tree> m_tree;
};

}

namespace crs {

template<class K, class Less = std::less<K>> class Set : public gfx::LazyTree<std::set<K, Less>> {};

template<class K, class V, class Less = std::less<K>> class Map : public gfx::LazyTree<std::map<K, V, Less>> {
public:
  V& operator[](K const& key);  // adds a default value when there is none
  V* get(K const& key);         // null when there is none
  V const* get(K const& key) const;
};

}

namespace gfx {

template<class Tree> LazyTree<Tree>::LazyTree(LazyTree const& other) {
  if (!other.empty()) m_tree = std::make_unique<Tree>(*other.m_tree);
}
template<class Tree> LazyTree<Tree>& LazyTree<Tree>::operator=(LazyTree const& other) {
  if (&other != this) LazyTree(other).swap(*this);
  return *this;
}

template<class Tree> Tree& LazyTree<Tree>::tree() {
  if (!m_tree) m_tree = std::make_unique<Tree>();
  return *m_tree;
}
template<class Tree> Tree& LazyTree<Tree>::any() const {
  if (m_tree) return *m_tree;
  static Tree& empty = *new Tree;  // never destroyed: static objects still read their maps at the end
  return empty;
}

template<class Tree> int LazyTree<Tree>::size() const { return m_tree ? int(m_tree->size()) : 0; }
template<class Tree> bool LazyTree<Tree>::empty() const { return size() == 0; }
template<class Tree> auto LazyTree<Tree>::begin() -> iterator { return any().begin(); }
template<class Tree> auto LazyTree<Tree>::end() -> iterator { return any().end(); }
template<class Tree> auto LazyTree<Tree>::begin() const -> const_iterator { return any().begin(); }
template<class Tree> auto LazyTree<Tree>::end() const -> const_iterator { return any().end(); }
template<class Tree> auto LazyTree<Tree>::find(key_type const& key) -> iterator { return any().find(key); }
template<class Tree> auto LazyTree<Tree>::find(key_type const& key) const -> const_iterator { return any().find(key); }
template<class Tree> bool LazyTree<Tree>::contains(key_type const& key) const { return any().contains(key); }
template<class Tree> auto LazyTree<Tree>::lower_bound(key_type const& key) const -> const_iterator {
  return any().lower_bound(key);
}
template<class Tree> auto LazyTree<Tree>::upper_bound(key_type const& key) const -> const_iterator {
  return any().upper_bound(key);
}
template<class Tree> auto LazyTree<Tree>::insert(value_type value) -> std::pair<iterator, bool> {
  return tree().insert(std::move(value));
}
template<class Tree> int LazyTree<Tree>::erase(key_type const& key) { return m_tree ? int(m_tree->erase(key)) : 0; }
template<class Tree> auto LazyTree<Tree>::erase(const_iterator place) -> iterator { return m_tree->erase(place); }
template<class Tree> void LazyTree<Tree>::clear() { m_tree.reset(); }
template<class Tree> void LazyTree<Tree>::swap(LazyTree& other) noexcept { m_tree.swap(other.m_tree); }

}

namespace crs {

template<class K, class V, class Less> V& Map<K, V, Less>::operator[](K const& key) { return this->tree()[key]; }
template<class K, class V, class Less> V* Map<K, V, Less>::get(K const& key) {
  auto place = this->find(key);
  return place == this->end() ? nullptr : &place->second;
}
template<class K, class V, class Less> V const* Map<K, V, Less>::get(K const& key) const {
  auto place = this->find(key);
  return place == this->end() ? nullptr : &place->second;
}

}
