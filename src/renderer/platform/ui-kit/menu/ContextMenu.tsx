import { Menu as Primitive } from '@base-ui/react/menu';
import { useRender } from '@base-ui/react/use-render';
import {
  createContext,
  isValidElement,
  type KeyboardEvent,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  useState,
} from 'react';
import { useRequiredContext } from '../state/requiredContext.ts';
import { anchorAt, centreOf, type Point } from './contextMenuAnchor.ts';
import { Menu } from './Menu.tsx';
import { MenuContext, PopupPropsContext } from './menuContext.ts';
import type { MenuContentProps } from './MenuContent.tsx';
import { RowsPopup } from './PopupRows.tsx';
import { type MenuStateProps, useMenuState } from './useMenuState.ts';

interface ContextMenuState {
  point: Point | null;
  openAt(point: Point): void;
}

const ContextMenuContext = createContext<ContextMenuState | null>(null);

export interface ContextMenuProps
  extends Omit<MenuStateProps<Primitive.Root.ChangeEventDetails>, 'open' | 'defaultOpen'> {
  /** Where the menu stands open; null closes it. Without either, the menu opens where it is asked for. */
  open?: Point | null;
  onOpenChangeComplete?: (isOpen: boolean) => void;
  children: ReactNode;
}

function ContextMenuRoot({ open, onOpenChangeComplete, children, ...props }: ContextMenuProps) {
  const [handle] = useState(() => Primitive.createHandle());
  const [lastPoint, setLastPoint] = useState<Point | null>(null);
  // Keeps the last point, so that the menu stays in place while it fades out.
  if (open && (open.x !== lastPoint?.x || open.y !== lastPoint.y)) setLastPoint(open);
  const { menu, popupProps, rootProps } = useMenuState<Primitive.Root.ChangeEventDetails>('ContextMenu', {
    ...props,
    open: open === undefined ? undefined : open !== null,
  });
  const openAt = (point: Point) => {
    setLastPoint(point);
    handle.open('');
  };
  return (
    <MenuContext value={menu}>
      <PopupPropsContext value={popupProps}>
        <ContextMenuContext value={{ point: lastPoint, openAt }}>
          <Primitive.Root
            {...rootProps}
            handle={handle}
            modal={false}
            loopFocus={false}
            onOpenChangeComplete={onOpenChangeComplete}
          >
            {children}
          </Primitive.Root>
        </ContextMenuContext>
      </PopupPropsContext>
    </MenuContext>
  );
}

/** Fields keep the window's edit menu, which cuts and pastes. */
const hasOwnMenu = (target: EventTarget) =>
  target instanceof Element && target.closest('input, textarea, [contenteditable]') !== null;

/** Opens the menu where it is asked for: at the pointer, or in its own middle when a key asks. */
function ContextMenuTrigger({ children }: { children: ReactNode }) {
  const { openAt } = useRequiredContext(ContextMenuContext, 'ContextMenu.Trigger', 'ContextMenu');
  const render = isValidElement(children) ? (children as ReactElement) : <div>{children}</div>;
  return useRender({
    render,
    props: {
      onContextMenu(event: MouseEvent) {
        if (event.defaultPrevented || hasOwnMenu(event.target)) return;
        event.preventDefault();
        openAt({ x: event.clientX, y: event.clientY });
      },
      onKeyDown(event: KeyboardEvent) {
        const asks = event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey);
        if (!asks || event.defaultPrevented || hasOwnMenu(event.target)) return;
        event.preventDefault();
        openAt(centreOf(event.currentTarget));
      },
    },
  });
}

function ContextMenuContent(props: Omit<MenuContentProps, 'placement' | 'offset'>) {
  const { point } = useRequiredContext(ContextMenuContext, 'ContextMenu.Content', 'ContextMenu');
  const { close } = useRequiredContext(MenuContext, 'ContextMenu.Content', 'ContextMenu');
  return (
    <RowsPopup
      {...props}
      onKeyDown={(event) => {
        if (event.key !== 'Tab') return;
        // Without a trigger, Tab has nothing to go on from, and would move the focus behind the open menu.
        event.preventDefault();
        close();
      }}
      pointAnchor={point ? anchorAt(point) : undefined}
      placement="bottom-start"
      offset={2}
    />
  );
}

export const ContextMenu = {
  ...Menu,
  Root: ContextMenuRoot,
  Trigger: ContextMenuTrigger,
  Content: ContextMenuContent,
};
