import { type ReactNode, useId } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { IconButton } from '../buttons/IconButton.tsx';
import './MemberChip.css';
import { text } from '../messages.ts';

export interface MemberChipProps {
  /** The member's name. */
  children: ReactNode;
  icon?: ReactNode;
  size?: 'sm' | 'md';
  onRemove?: () => void;
  /** The button lies over the end of the name while the pointer or the focus is on the chip. */
  revealRemoveOnHover?: boolean;
  rootStyle?: RootStyle;
}

/** A member in few words. */
export function MemberChip({
  children,
  icon,
  size = 'sm',
  onRemove,
  revealRemoveOnHover = false,
  rootStyle,
}: MemberChipProps) {
  const say = useTranslate();
  const id = useId();
  return (
    <span
      {...composeStyle({ rootClass: 'ui-member-chip', styles: rootStyle })}
      data-size={size}
      data-reveals-remove={onRemove && revealRemoveOnHover ? '' : undefined}
    >
      {icon}
      <span className="ui-member-chip__label" id={`${id}-name`}>
        {children}
      </span>
      {onRemove && (
        <IconButton
          icon="x"
          size="xs"
          iconSize="2xs"
          frame="content"
          className="ui-member-chip__remove"
          id={`${id}-remove`}
          aria-label={say(text.removeMember)}
          aria-labelledby={`${id}-remove ${id}-name`}
          onClick={onRemove}
        />
      )}
    </span>
  );
}
