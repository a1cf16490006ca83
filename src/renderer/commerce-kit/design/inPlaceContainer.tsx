import { createContext, type ReactNode, use, useCallback, useState } from 'react';

const ContainerContext = createContext<HTMLElement | null>(null);

/** Gives dialogs a container inside the kit's own element, so that they get its styles and stack over one another. */
export function InPlaceModalContainer({
  children,
}: {
  children: (container: HTMLElement) => ReactNode;
}): ReactNode {
  const outer = use(ContainerContext);
  const [own, setOwn] = useState<HTMLElement | null>(null);
  // It gets null while the dialog waits for its language, which would begin the dialog anew each time.
  const attach = useCallback((element: HTMLElement | null) => {
    if (element) setOwn(element);
  }, []);
  if (outer) return children(outer);
  // An earlier dialog hides everything beside it from screen readers, except live regions.
  return (
    <div ref={attach} aria-live="off" className="zell-commerce contents">
      {own && <ContainerContext value={own}>{children(own)}</ContainerContext>}
    </div>
  );
}
