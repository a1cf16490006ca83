import { Combobox } from '@base-ui/react/combobox';
import { createContext, type MouseEvent, type ReactNode, use, useState } from 'react';
import { buttonVariants } from '../Button.tsx';
import { classNames } from '../classNames.ts';
import { CheckmarkIcon, ChevronDownSmIcon, CloseSmIcon } from '../icons/icons.ts';
import { comboboxFieldVariants, listOffset, type TriggerLook } from './fieldLook.ts';

type Styled<Props> = Omit<Props, 'className'> & { className?: string };

export interface ComboboxTriggerProps extends TriggerLook, Styled<Combobox.Trigger.Props> {
  placeholder?: ReactNode;
}

export const ComboboxTrigger = ({
  children,
  className,
  focusEffect,
  placeholder,
  size,
  variant,
  ...rest
}: ComboboxTriggerProps) => (
  <Combobox.Trigger
    data-slot="zellds-combobox-trigger"
    className={classNames(
      comboboxFieldVariants({ focusEffect, size, variant }),
      'zellds-field--trigger',
      className,
    )}
    {...rest}
  >
    {children ?? (
      <span className="zellds-field-value">
        <Combobox.Value placeholder={<span className="zellds-placeholder">{placeholder}</span>} />
      </span>
    )}
    <Combobox.Icon className="zellds-field-icon">
      <ChevronDownSmIcon aria-hidden />
    </Combobox.Icon>
  </Combobox.Trigger>
);

export interface ComboboxContentProps
  extends Styled<Combobox.Popup.Props>,
    Pick<
      Combobox.Positioner.Props,
      'align' | 'alignOffset' | 'collisionBoundary' | 'positionMethod' | 'side' | 'sideOffset'
    >,
    Pick<Combobox.Portal.Props, 'container'> {
  positionerClassName?: string;
}

export const ComboboxContent = ({
  align = 'start',
  alignOffset,
  className,
  collisionBoundary,
  container,
  positionMethod,
  positionerClassName,
  side,
  sideOffset = listOffset,
  ...rest
}: ComboboxContentProps) => (
  <Combobox.Portal {...(container && { container })}>
    <Combobox.Positioner
      {...{ align, alignOffset, collisionBoundary, positionMethod, side, sideOffset }}
      className={classNames('zellds-list-positioner', positionerClassName)}
    >
      <Combobox.Popup
        data-slot="zellds-combobox-content"
        className={classNames('zell-commerce', 'zellds-list-popup', className)}
        {...rest}
      />
    </Combobox.Positioner>
  </Combobox.Portal>
);

/** Stands in the place of an empty list. */
export const ComboboxEmpty = ({ className, ...rest }: Styled<Combobox.Empty.Props>) => (
  <Combobox.Empty className={classNames('zellds-list-empty', className)} {...rest} />
);

/** Where a row of the list stands: among others, in a grid, or in a row of a grid. */
const PlaceContext = createContext<'list' | 'grid' | 'row'>('list');

export interface ComboboxListProps extends Styled<Combobox.List.Props> {
  /** As on the root. */
  grid?: boolean;
}

export const ComboboxList = ({ grid = false, className, ...rest }: ComboboxListProps) => (
  <PlaceContext value={grid ? 'grid' : 'list'}>
    <Combobox.List className={classNames('zellds-list', className)} {...rest} />
  </PlaceContext>
);

export const ComboboxRow = ({ className, ...rest }: Styled<Combobox.Row.Props>) => (
  <PlaceContext value="row">
    <Combobox.Row className={classNames('zellds-list-row', className)} {...rest} />
  </PlaceContext>
);

/** In a grid everything stands in a row. */
const InRow = ({ children }: { children: ReactNode }) =>
  use(PlaceContext) === 'grid' ? <ComboboxRow>{children}</ComboboxRow> : children;

export interface ComboboxItemProps extends Styled<Combobox.Item.Props> {
  icon?: ReactNode;
}

export function ComboboxItem({ children, className, icon, ...rest }: ComboboxItemProps) {
  const isInRow = use(PlaceContext) === 'row';
  return (
    <InRow>
      <Combobox.Item
        data-slot="zellds-combobox-item"
        className={classNames('zellds-list-item', isInRow && 'zellds-list-item--in-row', className)}
        {...rest}
      >
        {icon && <span className="zellds-list-item-icon">{icon}</span>}
        <span className="zellds-list-item-text">{children}</span>
        <Combobox.ItemIndicator className="zellds-list-item-icon">
          <CheckmarkIcon aria-hidden />
        </Combobox.ItemIndicator>
      </Combobox.Item>
    </InRow>
  );
}

type PrimitiveEvent = Parameters<NonNullable<Combobox.Item.Props['onClick']>>[0];

/** Keeps the list from taking the action for a value. */
const alone = (handler: ((event: PrimitiveEvent) => void) | undefined) => (event: PrimitiveEvent) => {
  event.preventBaseUIHandler();
  handler?.(event);
};

export interface ComboboxActionProps extends Omit<ComboboxItemProps, 'value' | 'onClick' | 'onMouseUp'> {
  onClick?(event: MouseEvent<HTMLDivElement>): void;
  onMouseUp?(event: MouseEvent<HTMLDivElement>): void;
}

/**
 * A row that does something instead of being chosen. The list has to be written out: if the root makes it from its
 * `items`, the keyboard reaches only those.
 */
export function ComboboxAction({
  children,
  className,
  icon,
  onClick,
  onMouseUp,
  ...rest
}: ComboboxActionProps) {
  const isInRow = use(PlaceContext) === 'row';
  // Equal to no value that could be chosen.
  const [ownValue] = useState(() => ({}));
  const action = (
    <Combobox.Item
      data-slot="zellds-combobox-action"
      value={ownValue}
      className={classNames(
        buttonVariants({ variant: 'ghost', size: 'sm', iconOnly: !children }),
        'zellds-list-action',
        className,
      )}
      onClick={alone(onClick)}
      onMouseUp={alone(onMouseUp)}
      {...rest}
    >
      {icon}
      {children}
    </Combobox.Item>
  );
  return <InRow>{isInRow ? action : <div className="zellds-list-action-row">{action}</div>}</InRow>;
}

export const ComboboxChip = ({ className, ...rest }: Styled<Combobox.Chip.Props>) => (
  <Combobox.Chip
    data-slot="zellds-combobox-chip"
    className={classNames('zellds-chip', className)}
    {...rest}
  />
);

export const ComboboxChipRemove = ({ className, ...rest }: Styled<Combobox.ChipRemove.Props>) => (
  <Combobox.ChipRemove
    data-slot="zellds-combobox-chip-remove"
    className={classNames('zellds-chip-remove', className)}
    {...rest}
  >
    <CloseSmIcon aria-hidden />
  </Combobox.ChipRemove>
);
