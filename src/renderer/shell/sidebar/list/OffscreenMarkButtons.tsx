import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import type { OffscreenMarks } from '../rowLayout.ts';

const sides = [
  { side: 'above', icon: 'arrow-up', label: text.moreUnreadAbove },
  { side: 'below', icon: 'arrow-down', label: text.moreUnreadBelow },
] as const;

/** Lead to the nearest Bot out of sight that has something for the user. */
export function OffscreenMarkButtons({
  marks,
  isRail,
  onGoTo,
}: {
  marks: OffscreenMarks;
  isRail: boolean;
  onGoTo(rowIndex: number): void;
}) {
  const say = useTranslate();
  return sides.map(({ side, icon, label }) => {
    const mark = marks[side];
    if (!mark) return null;
    const { count, nearestRowIndex } = mark;
    return (
      <button
        key={side}
        type="button"
        className="tamb-agents-list__more"
        data-side={side}
        aria-label={say(label, { count })}
        onClick={() => onGoTo(nearestRowIndex)}
      >
        <Icon name={icon} size="2xs" />
        {!isRail && say(text.moreUnread, { count })}
      </button>
    );
  });
}
