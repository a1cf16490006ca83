import { Combobox as Primitive } from '@base-ui/react/combobox';
import { type CSSProperties, type KeyboardEvent, type ReactNode, useRef } from 'react';
import { tabbableElements } from '../../input/tabbable.ts';
import { isShown, RowLayout } from '../menu/RowLayout.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import { SearchMenuContext } from './searchMenuContext.ts';
import { useFocusReturn } from './useFocusReturn.ts';

interface SearchMenuPartProps extends SearchMenuHeaderProps {
  part: 'header' | 'status';
}

export interface SearchMenuHeaderProps {
  /** Tab has passed the last element inside. */
  onTabOut?: () => void;
  className?: string;
  style?: CSSProperties;
  children: ReactNode;
}

/** A place for controls above or below the rows. The arrow keys lead back to the field. */
function SearchMenuPart({ part, onTabOut, children, ...look }: SearchMenuPartProps) {
  const menu = useRequiredContext(SearchMenuContext, `SearchMenu.${part}`, 'SearchMenu.Root');
  const { focusInput } = menu;
  const container = useRef<HTMLDivElement & HTMLSpanElement>(null);
  const focusReturn = useFocusReturn(focusInput);
  const leave = onTabOut ?? menu.dismissFromTab;

  const moveFocus = (event: KeyboardEvent) => {
    const { key, shiftKey, ctrlKey, metaKey, altKey } = event;
    if (key === 'ArrowDown' || key === 'ArrowUp') return focusInput();
    if (key !== 'Tab' || ctrlKey || metaKey || altKey) return;
    event.stopPropagation();
    const stops = tabbableElements(container.current!);
    const next = stops[stops.indexOf(document.activeElement as HTMLElement) + (shiftKey ? -1 : 1)];
    if (!next && !shiftKey) return leave();
    event.preventDefault();
    if (next) next.focus();
    else focusInput();
  };
  const Tag = part === 'header' ? 'div' : 'span';
  return (
    <Tag
      {...look}
      {...focusReturn}
      ref={container}
      data-component={`search-menu-${part}`}
      onKeyDown={moveFocus}
    >
      {children}
    </Tag>
  );
}

export const SearchMenuHeader = (props: SearchMenuHeaderProps) => <SearchMenuPart {...props} part="header" />;

export interface SearchMenuStatusProps {
  /** A note about the rows, such as that more of them are on their way. */
  children?: ReactNode;
  action?: ReactNode;
  busy?: boolean;
}

export const SearchMenuStatus = ({ children, action, busy = false }: SearchMenuStatusProps) => (
  <SearchMenuPart part="status">
    <Primitive.Status aria-busy={busy || undefined}>
      {isShown(children) && (
        <div className="ui-search-menu__status" data-component="search-menu-status-list">
          <div className="ui-menu__row" data-priority="tertiary" data-component="search-menu-status-row">
            <RowLayout trailing={action}>{children}</RowLayout>
          </div>
        </div>
      )}
    </Primitive.Status>
  </SearchMenuPart>
);

/** Stands in for the rows when none fits. */
export const SearchMenuEmptyState = ({ children }: { children: ReactNode }) => (
  <Primitive.Empty>
    <div className="ui-search-menu__empty">{children}</div>
  </Primitive.Empty>
);
