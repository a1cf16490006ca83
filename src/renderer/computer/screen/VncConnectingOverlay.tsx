import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** `cover` hides what lies below, such as the last picture of a connection that was cut. */
export const VncConnectingOverlay = ({ tone }: { tone: 'cover' | 'plain' }) => (
  <div className="tamb-vnc-connecting" data-tone={tone}>
    <KitSpinner size="md" aria-hidden />
    {useTranslate()(text.connecting)}
  </div>
);
