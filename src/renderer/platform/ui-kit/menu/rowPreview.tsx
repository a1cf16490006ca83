import {
  createContext,
  type ReactElement,
  type ReactNode,
  useContext,
  useEffect,
  useId,
  useMemo,
  useState,
} from 'react';
import type { CardTriggerProps } from '../floating/CardTrigger.tsx';
import type { Placement } from '../floating/placement.ts';
import { PreviewCardLayer } from '../floating/PreviewCardLayer.tsx';

interface RowPreviews {
  hasOpenSubmenu: boolean;
  setSubmenuOpen(submenuId: string, isOpen: boolean): void;
}

const RowPreviewContext = createContext<RowPreviews | null>(null);

export const useRowPreviews = (): RowPreviews | null => useContext(RowPreviewContext);

/** A preview would lie over an open submenu, so each submenu reports when it is open. */
export function useSubmenuNotice(isOpen: boolean): void {
  const submenuId = useId();
  const setSubmenuOpen = useRowPreviews()?.setSubmenuOpen;
  useEffect(() => {
    if (!isOpen) return;
    setSubmenuOpen?.(submenuId, true);
    return () => setSubmenuOpen?.(submenuId, false);
  }, [setSubmenuOpen, submenuId, isOpen]);
}

export interface RowPreviewLayerProps {
  children: ReactNode;
  placement?: Placement;
  offset?: number;
  controlledTargetId?: string;
  dismissOnScroll?: boolean;
}

export function RowPreviewLayer({
  children,
  placement = 'inline-end-start',
  offset = 6,
  ...options
}: RowPreviewLayerProps) {
  const [openSubmenus, setOpenSubmenus] = useState<ReadonlySet<string>>(new Set());
  const hasOpenSubmenu = openSubmenus.size > 0;
  const previews = useMemo(
    () => ({
      hasOpenSubmenu,
      setSubmenuOpen: (submenuId: string, isOpen: boolean) =>
        setOpenSubmenus((submenus) => withMember(submenus, submenuId, isOpen)),
    }),
    [hasOpenSubmenu],
  );
  return (
    <RowPreviewContext value={previews}>
      <PreviewCardLayer {...options} placement={placement} offset={offset} sameAxisOnly triggerEscapeBubbles>
        {children}
        <PreviewCardLayer.Popup />
      </PreviewCardLayer>
    </RowPreviewContext>
  );
}

function withMember(set: ReadonlySet<string>, member: string, isIn: boolean): ReadonlySet<string> {
  if (set.has(member) === isIn) return set;
  return isIn ? new Set(set).add(member) : new Set([...set].filter((other) => other !== member));
}

export type PreviewSurface = 'default' | 'plain';

export interface RowPreviewProps extends Omit<CardTriggerProps, 'contentKey' | 'closeDelay' | 'children'> {
  /** The row. */
  children: ReactElement<object>;
  /** "plain" leaves the card's edge to the content. */
  surface?: PreviewSurface | undefined;
}

/** Shows more about a row beside it. */
export function RowPreview({ children, content, disabled, surface = 'default', ...props }: RowPreviewProps) {
  const previews = useRowPreviews();
  if (!previews) return children;
  return (
    <PreviewCardLayer.Trigger
      {...props}
      openDelay={props.openDelay ?? 0}
      closeDelay={100}
      contentKey="menu-item-preview"
      disabled={disabled || previews.hasOpenSubmenu}
      content={
        <div className="ui-menu-preview" data-surface={surface}>
          {content}
        </div>
      }
    >
      {children}
    </PreviewCardLayer.Trigger>
  );
}
