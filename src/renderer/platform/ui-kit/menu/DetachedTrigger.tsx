import { Menu as Primitive } from '@base-ui/react/menu';
import { isValidElement, type ReactNode, useContext, useEffect, useRef } from 'react';
import { MenuContext } from './menuContext.ts';

export interface DetachedTriggerProps extends Omit<Primitive.Trigger.Props, 'className' | 'style'> {
  /** The element that opens the menu, unless `render` gives one. */
  children?: ReactNode;
}

/** Opens the menu around it, or the one that its handle names. */
export function DetachedTrigger({ children, render, handle, nativeButton, ...props }: DetachedTriggerProps) {
  const isInMenu = useContext(MenuContext) !== null;
  const trigger = useRef<HTMLButtonElement>(null);

  useEffect(() => {
    const element = trigger.current;
    return () => {
      if (element?.getAttribute('aria-expanded') === 'true') handle?.close();
    };
  }, [handle]);

  if (!isInMenu && !handle)
    throw new Error('Menu.DetachedTrigger must be used within Menu or given its handle');
  const own = !render && isValidElement(children) ? { render: children } : { render, children };
  return (
    <Primitive.Trigger
      {...props}
      {...own}
      ref={trigger}
      handle={handle}
      nativeButton={nativeButton ?? drawsButton(own.render)}
    />
  );
}

/** A component is taken for one of the kit's buttons. */
const drawsButton = (element: DetachedTriggerProps['render']) =>
  !isValidElement(element) || typeof element.type !== 'string' || element.type === 'button';
