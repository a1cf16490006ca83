import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { rowMeasures } from '../shell/rowMeasures.ts';
import { text } from './messages.ts';
import './unread.css';

export type UnreadDividerPhase = 'shown' | 'leaving';

export function UnreadDivider({ phase }: { phase?: UnreadDividerPhase }) {
  const say = useTranslate();
  return (
    <div
      className="tamb-unread-divider"
      role="separator"
      aria-label={say(text.newMessages)}
      aria-hidden={phase === 'leaving' || undefined}
      style={{ height: rowMeasures.unreadDividerPx }}
      data-row-key="unread-divider"
      data-find-skip=""
    >
      <i aria-hidden />
      <span className="tamb-unread-divider__label">{say(text.new)}</span>
      <i aria-hidden />
    </div>
  );
}
