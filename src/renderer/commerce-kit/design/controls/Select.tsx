import { Select } from '@base-ui/react/select';
import type { ReactNode } from 'react';
import { classNames } from '../classNames.ts';
import { HotkeyBoundary } from '../hotkeys/HotkeyBoundary.tsx';
import { CheckmarkIcon, ChevronDownSmIcon } from '../icons/icons.ts';
import { useScrollFade } from '../scrollFade.ts';
import { comboboxFieldVariants, listOffset, type TriggerLook } from './fieldLook.ts';

type Styled<Props> = Omit<Props, 'className'> & { className?: string };

export interface SelectTriggerProps extends TriggerLook, Styled<Select.Trigger.Props> {
  placeholder?: ReactNode;
}

export const SelectTrigger = ({
  children,
  className,
  focusEffect,
  placeholder,
  size,
  variant,
  ...rest
}: SelectTriggerProps) => (
  <Select.Trigger
    data-slot="zellds-select-trigger"
    className={classNames(
      comboboxFieldVariants({ focusEffect, size, variant }),
      'zellds-field--trigger',
      className,
    )}
    {...rest}
  >
    {children ?? <SelectValue placeholder={placeholder} />}
    <Select.Icon className="zellds-field-icon">
      <ChevronDownSmIcon aria-hidden />
    </Select.Icon>
  </Select.Trigger>
);

const isEmpty = (value: unknown): boolean => value === null || (Array.isArray(value) && value.length === 0);

export function SelectValue({ children, className, placeholder, ...rest }: Styled<Select.Value.Props>) {
  const shown =
    typeof children === 'function'
      ? (value: unknown) =>
          isEmpty(value) ? <span className="zellds-placeholder">{placeholder}</span> : children(value)
      : children;
  return (
    <Select.Value
      data-slot="zellds-select-value"
      className={classNames('zellds-field-value', className)}
      placeholder={placeholder}
      {...rest}
    >
      {shown}
    </Select.Value>
  );
}

export interface SelectContentProps
  extends Styled<Select.Popup.Props>,
    Pick<
      Select.Positioner.Props,
      | 'align'
      | 'alignItemWithTrigger'
      | 'alignOffset'
      | 'collisionBoundary'
      | 'positionMethod'
      | 'side'
      | 'sideOffset'
    >,
    Pick<Select.Portal.Props, 'container'> {
  positionerClassName?: string;
}

export const SelectContent = ({
  align = 'start',
  alignItemWithTrigger = false,
  alignOffset,
  children,
  className,
  collisionBoundary,
  container,
  positionMethod,
  positionerClassName,
  side,
  sideOffset = listOffset,
  ...rest
}: SelectContentProps) => (
  <Select.Portal {...(container && { container })}>
    <Select.Positioner
      disableAnchorTracking
      {...{ align, alignItemWithTrigger, alignOffset, collisionBoundary, positionMethod, side, sideOffset }}
      className={classNames('zellds-list-positioner', positionerClassName)}
    >
      <Select.Popup
        data-slot="zellds-select-content"
        className={classNames('zell-commerce', 'zellds-list-popup', className)}
        // The list is there from the first focus on, and takes the keys only while it is open.
        render={(popup, { open }) => (
          <HotkeyBoundary scope="select" exclusive enabled={open}>
            <div {...popup} />
          </HotkeyBoundary>
        )}
        {...rest}
      >
        <Select.List
          ref={useScrollFade('y')}
          data-slot="zellds-select-list"
          className="zellds-list zellds-select-list"
        >
          {children}
        </Select.List>
        <span aria-hidden className="zellds-list-edge zellds-list-edge--start" />
        <span aria-hidden className="zellds-list-edge zellds-list-edge--end" />
      </Select.Popup>
    </Select.Positioner>
  </Select.Portal>
);

export interface SelectItemProps extends Styled<Select.Item.Props> {
  icon?: ReactNode;
}

export const SelectItem = ({ children, className, icon, ...rest }: SelectItemProps) => (
  <Select.Item data-slot="zellds-select-item" className={classNames('zellds-list-item', className)} {...rest}>
    {icon && <span className="zellds-list-item-icon">{icon}</span>}
    <Select.ItemText className="zellds-list-item-text">{children}</Select.ItemText>
    <Select.ItemIndicator className="zellds-list-item-icon">
      <CheckmarkIcon aria-hidden />
    </Select.ItemIndicator>
  </Select.Item>
);
