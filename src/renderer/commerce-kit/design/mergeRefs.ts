import { type Ref, type RefCallback, useMemo } from 'react';

/** Gives one element to two owners. */
function mergeRefs<Element>(
  first: Ref<Element> | undefined,
  second: Ref<Element> | undefined,
): RefCallback<Element> {
  return function mergedRef(node) {
    const releases = [attach(first, node), attach(second, node)].filter((release) => release !== undefined);
    if (releases.length === 0) return;
    return function releaseMergedRefs() {
      for (const release of releases) release();
    };
  };
}

function attach<Element>(ref: Ref<Element> | undefined, node: Element | null): (() => void) | undefined {
  if (!ref) return;
  if (typeof ref === 'function') {
    const release = ref(node);
    if (typeof release === 'function') return release;
    const releaseCallbackRef = () => void ref(null);
    return node === null ? undefined : releaseCallbackRef;
  }
  ref.current = node;
  const releaseObjectRef = () => {
    ref.current = null;
  };
  return node === null ? undefined : releaseObjectRef;
}

/** Gives the same callback for the same two refs, so that they don't lose the element on each render. */
export const useMergedRefs = <Element>(first: Ref<Element> | undefined, second: Ref<Element> | undefined) =>
  useMemo(() => mergeRefs(first, second), [first, second]);
