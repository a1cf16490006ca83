import { KitDevBadge } from '../../../platform/app-kit/status/status.tsx';
import { KitSystemEventLabel } from '../../../platform/app-kit/text/systemEvent.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './systemEvents.css';

export const EventLabel = ({ description }: { description: string }) => (
  <KitSystemEventLabel tone="tertiary" isTruncating title={description}>
    {description}
  </KitSystemEventLabel>
);

export function DevEventLabel({ description }: { description: string }) {
  const say = useTranslate();
  return (
    <KitSystemEventLabel tone="tertiary" className="tamb-event__wrapping">
      <KitDevBadge>{say(text.dev)}</KitDevBadge> {description}
    </KitSystemEventLabel>
  );
}
