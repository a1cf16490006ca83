import { createTaskBoundaryPolicy } from '../../../../foundation/timing/taskBoundary.ts';

type OnChange = (isInView: boolean) => void;

const watched = new WeakMap<Element, OnChange>();
let observer: IntersectionObserver | undefined;
/**
 * Each element gets a task of its own: a new body takes long to draw, and the user's input can be handled in between.
 */
const oneByOne = createTaskBoundaryPolicy({ name: 'mascot-in-view' });

/** Tells whether any of an element can be seen in its page, now and whenever that changes. */
export function watchInView(element: Element, onChange: OnChange): () => void {
  if (typeof IntersectionObserver === 'undefined') {
    onChange(true);
    return () => {};
  }
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries)
        oneByOne.arm(() => watched.get(target)?.(isIntersecting));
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
