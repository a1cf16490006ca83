import { createContext, type ReactNode, use, useCallback, useState } from 'react';

const ContainerContext = createContext<HTMLElement | null>(null);

/** Gives dialogs an element within the kit's own place, so that they wear its styles and lie over one another. */
export function InPlaceModalContainer({
  children,
}: {
  children: (container: HTMLElement) => ReactNode;
}): ReactNode {
  const outer = use(ContainerContext);
  const [own, setOwn] = useState<HTMLElement | null>(null);
  // It is let go of while the dialog waits for its language, and would then begin anew each time.
  const attach = useCallback((element: HTMLElement | null) => {
    if (element) setOwn(element);
  }, []);
  if (outer) return children(outer);
  // A dialog that opens earlier hides what stands beside it from screen readers, but for live regions.
  return (
    <div ref={attach} aria-live="off" className="zell-commerce contents">
      {own && <ContainerContext value={own}>{children(own)}</ContainerContext>}
    </div>
  );
}
