import { type ReactNode, useInsertionEffect, useMemo } from 'react';
import { createPortal } from 'react-dom';

/** Draws its children at the end of an element that another component owns. */
export function AnchorPortal({ anchor, children }: { anchor: Element; children: ReactNode }) {
  const container = useMemo(() => {
    const node = anchor.ownerDocument.createElement('div');
    node.style.display = 'contents';
    return node;
  }, [anchor]);
  // Attaches the container before any layout effect runs, so that the children can measure themselves.
  useInsertionEffect(() => {
    anchor.append(container);
    return () => container.remove();
  }, [anchor, container]);
  return createPortal(children, container);
}
