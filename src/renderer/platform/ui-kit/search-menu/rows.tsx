import { Combobox as Primitive } from '@base-ui/react/combobox';
import { isValidElement, type ReactNode, type Ref, useContext, useEffect, useId } from 'react';
import { CheckboxVisual } from '../choices/Checkbox.tsx';
import { isShown, RowLayout, type RowLayoutProps } from '../menu/RowLayout.tsx';
import { type SelectionEvent, selectWith } from '../menu/selection.ts';
import { type RowProps, useRow } from '../menu/useRow.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import { SwitchVisual } from '../choices/Switch.tsx';
import { ItemIndicator } from './ItemIndicator.tsx';
import { RowHighlight } from './rowHighlight.ts';
import { RowPosition } from './rowPosition.ts';
import { SearchMenuContext } from './searchMenuContext.ts';
import { useIsVisible } from './visibleSet.ts';

export interface SearchMenuItemProps extends Omit<RowProps, 'label' | 'closeOnSelect' | 'ref'> {
  /** The item of the catalog that the row stands for. */
  value: unknown;
  onSelect?: (event: SelectionEvent) => void;
  indicator?: ReactNode;
  trailingKind?: RowLayoutProps['trailingKind'];
  checked?: boolean;
  /** While the row is highlighted, Space presses it instead of typing a blank. */
  togglesOnSpace?: boolean;
  ref?: Ref<HTMLDivElement>;
}

export function SearchMenuItem(props: SearchMenuItemProps) {
  return useIsVisible(props.value) ? <ShownItem {...props} /> : null;
}

function ShownItem({
  value,
  onSelect,
  indicator,
  trailingKind,
  checked,
  togglesOnSpace = false,
  disabled = false,
  ref,
  ...props
}: SearchMenuItemProps) {
  const search = useRequiredContext(SearchMenuContext, 'SearchMenu.Item', 'SearchMenu.Root');
  const { menu, element, content, withTooltip } = useRow('SearchMenu.Item', 'action', props);
  const { closeOnClick: _, ...attributes } = element;
  const id = useId();
  const hasDescription = isShown(props.description);
  const position = useContext(RowPosition);

  const { leading, trailing } = props;
  const isToggle =
    togglesOnSpace || (search.multiple && [indicator, leading, trailing].some(isTogglePicture));
  const { row, listRef } = search;
  useEffect(() => {
    if (isToggle) return row.registerToggle(value, () => highlightedIn(listRef.current)?.click());
  }, [row, listRef, value, isToggle]);
  useEffect(() => (disabled ? row.registerDisabledRow(value) : undefined), [row, value, disabled]);

  return withTooltip(
    <Primitive.Item
      aria-labelledby={
        props['aria-label'] ? undefined : `${id}-label${hasDescription ? ` ${id}-description` : ''}`
      }
      {...attributes}
      ref={ref}
      value={value}
      disabled={disabled}
      aria-checked={checked}
      {...(position && { 'aria-posinset': position.index + 1, 'aria-setsize': position.count })}
      data-component="search-menu-row"
      onClick={selectWith(menu, onSelect)}
      // Releasing a press that began elsewhere would choose the row without `onSelect`.
      onMouseUp={(event) => event.preventBaseUIHandler()}
      render={(root, { highlighted }) => (
        <RowHighlight value={highlighted}>
          <div {...root} />
        </RowHighlight>
      )}
    >
      <RowLayout
        {...content}
        {...{ indicator, trailingKind }}
        labelId={`${id}-label`}
        descriptionId={`${id}-description`}
      />
    </Primitive.Item>,
  );
}

const highlightedIn = (list: HTMLElement | null) =>
  list?.querySelector<HTMLElement>('[role="option"][data-highlighted]');

const isTogglePicture = (node: unknown) =>
  isValidElement<{ variant?: string }>(node) &&
  (node.type === CheckboxVisual ||
    node.type === SwitchVisual ||
    (node.type === ItemIndicator && node.props.variant === 'checkbox'));

export interface SearchMenuToggleItemProps
  extends Omit<SearchMenuItemProps, 'checked' | 'onSelect' | 'trailing'> {
  checked: boolean;
  onCheckedChange: (isChecked: boolean) => void;
}

/** A setting among the rows. The menu stays open when it is switched. */
export const SearchMenuToggleItem = ({ checked, onCheckedChange, ...props }: SearchMenuToggleItemProps) => (
  <SearchMenuItem
    {...props}
    togglesOnSpace
    checked={checked}
    trailingKind="switch"
    trailing={<SwitchVisual size="sm" checked={checked} disabled={props.disabled} />}
    onSelect={(event) => {
      event.preventDefault();
      onCheckedChange(!checked);
    }}
  />
);
