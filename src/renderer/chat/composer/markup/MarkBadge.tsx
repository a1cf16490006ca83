import { useRef } from 'react';
import { clamp } from '../../../../foundation/clamp.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';
import { BADGE_PX, badgeCornerOf, type NumberedMark } from './marks.ts';
import { text } from './messages.ts';
import type { ImageLayout } from './useImageLayout.ts';

const FIELD_PX = 220;

export interface MarkBadgeProps {
  mark: NumberedMark;
  number: number;
  layout: ImageLayout;
  isOpen: boolean;
  onOpenChange(isOpen: boolean): void;
  onComment(comment: string): void;
}

/** A mark's number, and when it is open the field for its comment. */
export function MarkBadge({
  mark,
  number,
  layout: { box, bounds },
  isOpen,
  onOpenChange,
  onComment,
}: MarkBadgeProps) {
  const say = useTranslate();
  const { x, y } = badgeCornerOf(mark, box, BADGE_PX);
  const badge = useRef<HTMLButtonElement>(null);
  const label = say(text.comment, { number });
  return (
    <>
      <button
        ref={badge}
        type="button"
        className="tamb-mark-badge"
        style={{ left: x, top: y, background: mark.hue }}
        aria-label={label}
        aria-expanded={isOpen}
        title={mark.comment}
        onClick={() => onOpenChange(true)}
      >
        {number}
      </button>
      {isOpen && (
        <input
          className="ui-floating tamb-mark-comment"
          style={{
            width: FIELD_PX,
            left: clamp(x, -box.left, Math.max(-box.left, bounds.width - box.left - FIELD_PX)),
            top: y + BADGE_PX,
          }}
          autoFocus
          dir="auto"
          aria-label={label}
          placeholder={say(text.commentPlaceholder)}
          value={mark.comment}
          onChange={({ target }) => onComment(target.value)}
          // A glance at another window doesn't end the edit.
          onBlur={({ currentTarget }) => document.activeElement !== currentTarget && onOpenChange(false)}
          onKeyDown={(event) => {
            if ((event.key !== 'Enter' && event.key !== 'Escape') || isComposingKey(event.nativeEvent))
              return;
            event.preventDefault();
            event.stopPropagation();
            // The field closes as it loses the focus.
            badge.current?.focus();
          }}
        />
      )}
    </>
  );
}
