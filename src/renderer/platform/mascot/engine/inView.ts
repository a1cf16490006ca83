type OnChange = (isInView: boolean) => void;

const watched = new WeakMap<Element, OnChange>();
let observer: IntersectionObserver | undefined;

/** Tells whether any of an element can be seen in its page, now and whenever that changes. */
export function watchInView(element: Element, onChange: OnChange): () => void {
  if (typeof IntersectionObserver === 'undefined') {
    onChange(true);
    return () => {};
  }
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) watched.get(target)?.(isIntersecting);
    },
    { rootMargin: '40px' },
  );
  const shared = observer;
  watched.set(element, onChange);
  shared.observe(element);
  return () => {
    watched.delete(element);
    shared.unobserve(element);
  };
}
