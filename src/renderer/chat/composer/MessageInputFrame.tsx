import type { ComponentPropsWithRef } from 'react';
import { composeStyle } from '../../platform/ui-kit/styling/composeStyle.ts';
import './messageInputFrame.css';

export interface MessageInputFrameProps extends ComponentPropsWithRef<'div'> {
  /** Whether the field holds more than one line of text. */
  isExpanded?: boolean;
  /** Whether the height changes without an animation, as it should when another chat opens. */
  snapHeight?: boolean;
  isDragOver?: boolean;
  isRaised?: boolean;
}

export const MessageInputFrame = ({
  isExpanded,
  snapHeight,
  isDragOver,
  isRaised,
  className,
  style,
  ...attributes
}: MessageInputFrameProps) => (
  <div
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-kit-message-input-frame', className, style })}
    data-expanded={isExpanded || undefined}
    data-snap-height={snapHeight || undefined}
    data-drag-over={isDragOver || undefined}
    data-raised={isRaised || undefined}
  />
);
