import { createContext, type ReactNode, use, useState } from 'react';

const ContainerContext = createContext<HTMLElement | null>(null);

/** Gives dialogs an element within the kit's own place, so that they wear its styles and lie over one another. */
export function InPlaceModalContainer({
  children,
}: {
  children: (container: HTMLElement) => ReactNode;
}): ReactNode {
  const outer = use(ContainerContext);
  const [own, setOwn] = useState<HTMLElement | null>(null);
  if (outer) return children(outer);
  // A dialog that opens earlier hides what stands beside it from screen readers, but for live regions.
  return (
    <div ref={setOwn} aria-live="off" className="zell-commerce contents">
      {own && <ContainerContext value={own}>{children(own)}</ContainerContext>}
    </div>
  );
}
