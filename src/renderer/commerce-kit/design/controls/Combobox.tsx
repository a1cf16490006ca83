import { Combobox } from '@base-ui/react/combobox';
import type { ReactNode } from 'react';
import { classNames } from '../classNames.ts';
import { CheckmarkIcon, ChevronDownSmIcon } from '../icons/icons.ts';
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

export const ComboboxList = ({ className, ...rest }: Styled<Combobox.List.Props>) => (
  <Combobox.List className={classNames('zellds-list', className)} {...rest} />
);

export const ComboboxItem = ({ children, className, ...rest }: Styled<Combobox.Item.Props>) => (
  <Combobox.Item
    data-slot="zellds-combobox-item"
    className={classNames('zellds-list-item', className)}
    {...rest}
  >
    <span className="zellds-list-item-text">{children}</span>
    <Combobox.ItemIndicator className="zellds-list-item-icon">
      <CheckmarkIcon aria-hidden />
    </Combobox.ItemIndicator>
  </Combobox.Item>
);
