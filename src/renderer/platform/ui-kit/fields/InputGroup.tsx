import { Input as FieldInput } from '@base-ui/react/input';
import { useFieldRootContext } from '@base-ui/react/internals/field-root-context';
import { type ComponentPropsWithRef, createContext, type ReactNode, useContext, useState } from 'react';
import type { ButtonSize } from '../buttons/buttonAppearance.ts';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { ControlDefaults, useControlDefaults } from '../state/controlDefaults.tsx';
import { fieldKeys } from './fieldKeys.ts';
import { IconButton, type IconButtonProps } from '../buttons/IconButton.tsx';
import './InputGroup.css';
import { ControlIcon, type IconLike } from '../icon/ControlIcon.tsx';
import type { IconSize } from '../icon/iconLook.ts';
import { useRequiredContext } from '../state/requiredContext.ts';
import { useButtonStops } from './useButtonStops.ts';

export type FieldSize = 'sm' | 'md' | 'lg';

interface Group {
  disabled: boolean;
  layout: 'default' | 'textarea';
  mono: boolean;
  shape: 'rounded' | 'pill';
  size: FieldSize;
}

export interface InputGroupProps extends Partial<Group> {
  /** "unfilled" leaves the box to whatever the field stands in. */
  variant?: 'default' | 'unfilled';
  frame?: 'container' | 'content';
  rootStyle?: RootStyle;
  className?: string;
  children: ReactNode;
}

const GroupContext = createContext<(Group & { buttonTabIndex: number | undefined }) | null>(null);

const inside: Record<FieldSize, { icon: IconSize; button: ButtonSize; pillButton: ButtonSize }> = {
  sm: { icon: 'xs', button: 'xs', pillButton: 'xs' },
  md: { icon: 'sm', button: 'xs', pillButton: 'xs' },
  lg: { icon: 'sm', button: 'sm', pillButton: 'sm' },
};

function Root({
  variant = 'default',
  frame = 'container',
  size = 'lg',
  shape = 'rounded',
  layout = 'default',
  mono = false,
  disabled: isOff = false,
  rootStyle,
  className,
  children,
}: InputGroupProps) {
  const defaults = useControlDefaults();
  const field = useFieldRootContext();
  const [isKeyboardFocus, setKeyboardFocus] = useState(false);
  const { buttonTabIndex, stopHandlers } = useButtonStops();
  const disabled = isOff || Boolean(field.disabled) || Boolean(defaults?.disabled);
  return (
    <div
      {...composeStyle({
        rootClass: 'ui-input-group',
        styles: [defaults?.inputGroupRootStyle ?? null, rootStyle],
        className,
      })}
      data-variant={variant}
      data-frame={frame}
      data-size={size}
      data-shape={shape === 'rounded' ? undefined : shape}
      data-layout={layout === 'textarea' ? layout : undefined}
      data-mono={mono || undefined}
      data-disabled={disabled || undefined}
      data-ui-field-focus-visible={isKeyboardFocus || undefined}
      onFocus={(event) => {
        stopHandlers.onFocus();
        setKeyboardFocus(event.target.matches(':focus-visible'));
      }}
      onChange={stopHandlers.onChange}
      onBlur={(event) => {
        stopHandlers.onBlur(event);
        setKeyboardFocus(false);
      }}
    >
      <GroupContext value={{ disabled, layout, mono, shape, size, buttonTabIndex }}>
        <ControlDefaults
          iconSize={inside[size].icon}
          iconButtonSize={inside[size].button}
          iconButtonIconSize="xs"
          buttonSize={inside[size].button}
          disabled={disabled || undefined}
          inputGroupRootStyle={null}
        >
          {children}
        </ControlDefaults>
      </GroupContext>
    </div>
  );
}

export interface FieldInputProps extends Omit<ComponentPropsWithRef<'input'>, 'size'> {
  mono?: boolean;
  rootStyle?: RootStyle;
}

function Input({
  className,
  disabled = false,
  mono = false,
  rootStyle,
  style,
  onKeyDown,
  ...props
}: FieldInputProps) {
  const group = useContext(GroupContext);
  return (
    <FieldInput
      {...props}
      {...composeStyle({ rootClass: 'ui-input-group__input', styles: rootStyle, className, style })}
      disabled={disabled || group?.disabled}
      data-mono={mono || group?.mono || undefined}
      onKeyDown={fieldKeys(onKeyDown)}
    />
  );
}

const GroupIcon = ({ icon }: { icon: IconLike }) => <ControlIcon icon={icon} />;

function GroupIconButton({
  addonStyle,
  disabled,
  rounded,
  size,
  ...props
}: IconButtonProps & { addonStyle?: RootStyle }) {
  const group = useRequiredContext(GroupContext, 'InputGroup.IconButton', 'InputGroup.Root');
  const isOnPillEdge = group.shape === 'pill' && group.layout !== 'textarea';
  return (
    <span
      {...composeStyle({ rootClass: 'ui-input-group__addon', styles: addonStyle })}
      data-pill-edge={isOnPillEdge ? '' : undefined}
    >
      <IconButton
        tabIndex={group.buttonTabIndex}
        {...props}
        size={isOnPillEdge ? inside[group.size].pillButton : size}
        disabled={group.disabled || disabled}
        rounded={rounded ?? group.shape === 'pill'}
      />
    </span>
  );
}

export const InputGroup = { Root, Input, Icon: GroupIcon, IconButton: GroupIconButton };
