import type { ComponentPropsWithRef, ReactNode } from 'react';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import './KitAgentItem.css';

export interface KitAgentItemProps extends Omit<ComponentPropsWithRef<'button'>, 'children' | 'name'> {
  avatar: ReactNode;
  name: ReactNode;
  /** The line under the name. */
  preview?: ReactNode;
  /** At the end of the row, one above the other: when something last happened, and what waits. */
  end?: ReactNode;
  isSelected?: boolean;
  isUnread?: boolean;
}

/** A Bot or a group in a list of chats. */
export const KitAgentItem = ({
  avatar,
  name,
  preview,
  end,
  isSelected = false,
  isUnread = false,
  className,
  style,
  ...attributes
}: KitAgentItemProps) => (
  <button
    type="button"
    aria-current={isSelected || undefined}
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-agent-item', className, style })}
    data-selected={isSelected || undefined}
    data-unread={isUnread || undefined}
  >
    {avatar}
    <span className="tamb-agent-item__text">
      <span className="tamb-agent-item__name">{name}</span>
      {preview && (
        <span className="tamb-agent-item__preview" dir="auto">
          {preview}
        </span>
      )}
    </span>
    {end && <span className="tamb-agent-item__end">{end}</span>}
  </button>
);
