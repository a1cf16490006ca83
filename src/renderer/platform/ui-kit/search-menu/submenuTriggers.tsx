import { Menu as Primitive } from '@base-ui/react/menu';
import { type ReactNode, useContext, useEffect, useEffectEvent } from 'react';
import { Button } from '../buttons/Button.tsx';
import { Menu } from '../menu/Menu.tsx';
import { useRowPreviews } from '../menu/rowPreview.tsx';
import { isShown } from '../menu/RowLayout.tsx';
import { SubmenuTrailing } from '../menu/SubMenuTrigger.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import { SearchMenuItem, type SearchMenuItemProps } from './rows.tsx';
import { RowHighlight } from './rowHighlight.ts';
import { SearchMenuContext } from './searchMenuContext.ts';
import { type SearchSubmenu, SearchSubmenuContext } from './submenuContext.ts';

type RowProps = Omit<SearchMenuItemProps, 'trailingKind' | 'checked' | 'togglesOnSpace' | 'ref'>;

export interface SubMenuTriggerProps extends Omit<RowProps, 'onSelect'> {
  /** How long the pointer has to rest on the row before the submenu opens. */
  delay?: number;
  closeDelay?: number;
}

/** A row that opens the submenu. */
export function SubMenuTrigger(props: SubMenuTriggerProps) {
  if (useContext(SearchMenuContext)) return <SearchRowTrigger {...props} />;
  const { value: _, indicator: __, ...row } = props;
  return <Menu.SubMenuTrigger {...row} />;
}

function SearchRowTrigger({
  delay = 0,
  closeDelay,
  indicator,
  trailing,
  disabled = false,
  ...row
}: SubMenuTriggerProps) {
  const submenu = useSubmenuRow('SearchMenu.SubMenuTrigger', {
    value: row.value,
    disabled,
    opensWithRow: true,
  });
  // A user who has one submenu open is looking for the right one, so its neighbours open at once.
  const isComparing = useRowPreviews()?.hasOpenSubmenu;
  return (
    <SearchMenuItem
      {...row}
      {...popupAttributes(submenu)}
      ref={submenu.setAnchor}
      disabled={disabled}
      onSelect={(event) => event.preventDefault()}
      trailingKind={isShown(trailing) ? 'value' : undefined}
      trailing={
        <>
          {indicator}
          <SubmenuTrailing metadata={trailing} />
          {/* The row belongs to the list, so the trigger lies over it. */}
          <Primitive.Trigger
            handle={submenu.handle}
            nativeButton={false}
            openOnHover
            delay={isComparing ? 0 : delay}
            closeDelay={closeDelay}
            disabled={disabled}
            render={<span className="ui-search-menu__submenu-area" role="presentation" tabIndex={-1} />}
          />
        </>
      }
    />
  );
}

export interface SubMenuSplitTriggerProps extends RowProps {
  buttonLabel: ReactNode;
  buttonVisibility?: 'highlighted' | 'always';
}

/** A row with an action of its own, and a button in it that opens the submenu. */
export function SubMenuSplitTrigger({
  buttonLabel,
  buttonVisibility = 'highlighted',
  trailing,
  disabled = false,
  ...row
}: SubMenuSplitTriggerProps) {
  if (!useContext(SearchMenuContext)) {
    throw new Error('SearchMenu.SubMenuSplitTrigger must be used in a SearchMenu list');
  }
  const submenu = useSubmenuRow('SearchMenu.SubMenuSplitTrigger', {
    value: row.value,
    disabled,
    opensWithRow: false,
  });
  return (
    <SearchMenuItem
      {...row}
      {...popupAttributes(submenu)}
      ref={submenu.setAnchor}
      disabled={disabled}
      trailing={
        <>
          {trailing}
          <SplitButton {...{ submenu, disabled }} isAlwaysShown={buttonVisibility === 'always'}>
            {buttonLabel}
          </SplitButton>
        </>
      }
    />
  );
}

interface SplitButtonProps {
  submenu: SearchSubmenu;
  disabled: boolean;
  isAlwaysShown: boolean;
  children: ReactNode;
}

/** For the pointer alone: the arrow key opens the same submenu. */
function SplitButton({ submenu, disabled, isAlwaysShown, children }: SplitButtonProps) {
  const isHighlighted = useContext(RowHighlight);
  if (!isAlwaysShown && !isHighlighted && !submenu.isOpen) return null;
  return (
    <Button
      size="sm"
      variant="ghost"
      frame="content"
      tabIndex={-1}
      aria-hidden
      data-component="search-menu-submenu-split-button"
      onClick={(event) => {
        event.stopPropagation();
        if (disabled) return;
        if (submenu.isOpen) submenu.close();
        else submenu.handle.open('');
      }}
    >
      {children}
    </Button>
  );
}

const popupAttributes = ({ contentId, contentType, isOpen }: SearchSubmenu) =>
  ({
    'aria-controls': contentId,
    'aria-haspopup': contentType === 'search' ? 'listbox' : 'menu',
    'aria-expanded': isOpen,
  }) as const;

interface SubmenuRow {
  value: unknown;
  disabled: boolean;
  opensWithRow: boolean;
}

/** Lets the keys of the field open the submenu. */
function useSubmenuRow(part: string, { value, disabled, opensWithRow }: SubmenuRow): SearchSubmenu {
  const submenu = useRequiredContext(SearchSubmenuContext, part, 'SearchMenu.SubMenu');
  const { row } = useRequiredContext(SearchMenuContext, part, 'SearchMenu.Root');
  const openByKey = useEffectEvent(submenu.openByKey);
  useEffect(() => {
    if (!disabled) return row.registerSubmenu(value, { open: () => openByKey(), opensWithRow });
  }, [row, value, disabled, opensWithRow]);
  return submenu;
}
