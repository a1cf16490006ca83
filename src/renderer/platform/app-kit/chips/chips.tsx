import type { ComponentPropsWithRef, KeyboardEvent, ReactNode } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import { Tooltip } from '../../ui-kit/floating/Tooltip.tsx';
import { ControlIcon, type IconLike } from '../../ui-kit/icon/ControlIcon.tsx';
import type { Hue } from '../../ui-kit/styling/tone.ts';
import { IconButton } from '../../ui-kit/buttons/IconButton.tsx';
import './chips.css';
import { hueVariables } from './hueVariables.ts';
import { text } from '../messages.ts';

export interface KitChipProps extends Omit<ComponentPropsWithRef<'span'>, 'children'> {
  icon?: IconLike;
  /** A picture in place of the icon. */
  avatar?: ReactNode;
  label: ReactNode;
  /** A second line. */
  detail?: ReactNode;
  tooltip?: ReactNode;
  tint?: Hue;
  size?: 'inline' | 'sm' | 'md';
  maxWidth?: number | string;
  isSelected?: boolean;
  /** Answers presses and Enter as a button does. */
  isInteractive?: boolean;
  isLoading?: boolean;
  disabled?: boolean;
  onRemove?: () => void;
  removeLabel?: string;
  removeReveal?: 'always' | 'hover';
}

/** Something that the app knows, such as a Bot or a file, in few words. The inline size stands in running text. */
export function KitChip({
  icon,
  avatar,
  label,
  detail,
  tooltip,
  tint,
  size = 'inline',
  maxWidth,
  isSelected = false,
  isInteractive = false,
  isLoading = false,
  disabled = false,
  onRemove,
  removeLabel,
  removeReveal = 'always',
  autoFocus,
  onClick,
  onKeyDown,
  className,
  style,
  ...attributes
}: KitChipProps) {
  const say = useTranslate();
  const isPressable = isInteractive && !disabled;
  const chip = (
    <span
      {...(isInteractive && { role: 'button', tabIndex: disabled ? -1 : 0 })}
      {...attributes}
      {...composeStyle({
        rootClass: 'tamb-kit-chip',
        styles: [{ maxWidth }, tint && hueVariables(tint)],
        className,
        style,
      })}
      aria-disabled={disabled || undefined}
      aria-busy={isLoading || undefined}
      data-size={size}
      data-tint={tint}
      data-interactive={isPressable || undefined}
      data-selected={isSelected || undefined}
      data-reveals-remove={onRemove && removeReveal === 'hover' ? '' : undefined}
      {...(isPressable && { onClick, onKeyDown: pressWithKeys(onKeyDown) })}
    >
      {avatar ?? (icon && <ControlIcon icon={icon} size={size === 'inline' ? 'prose' : 'xs'} />)}
      <span className="tamb-kit-chip__text">
        <span className="tamb-kit-chip__label">{label}</span>
        {detail && <span className="tamb-kit-chip__detail">{detail}</span>}
      </span>
      {onRemove && (
        <IconButton
          className="tamb-kit-chip__remove"
          icon="x"
          size="xs"
          iconSize="2xs"
          frame="content"
          autoFocus={autoFocus}
          disabled={disabled}
          aria-label={removeLabel ?? say(text.remove)}
          onClick={(event) => {
            event.stopPropagation();
            onRemove();
          }}
        />
      )}
    </span>
  );
  return tooltip ? <Tooltip content={tooltip}>{chip}</Tooltip> : chip;
}

/** A chip in an editor can't be a button element, so its keys are taken care of here. */
function pressWithKeys(callers: KitChipProps['onKeyDown']) {
  return (event: KeyboardEvent<HTMLSpanElement>) => {
    callers?.(event);
    const isPress = (event.key === 'Enter' && !event.repeat) || event.key === ' ';
    if (!isPress || event.defaultPrevented || event.target !== event.currentTarget) return;
    event.preventDefault();
    event.currentTarget.click();
  };
}
