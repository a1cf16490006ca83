import { useEffect, useState } from 'react';
import { realClock } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import { KitSpinner } from '../../../platform/app-kit/status/activity.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { formatTimeOfDay } from '../../rows/timestamps.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { useRosterBot } from '../pieces/useRosterBot.ts';
import './delivery.css';
import { text } from './messages.ts';

/** Most messages arrive before anyone could wonder. */
const QUIET_SENDING_MS = 2000;

export function SendingIndicator({ sinceMs }: { sinceMs: number }) {
  const say = useTranslate();
  const [isSlow, setIsSlow] = useState(false);
  useEffect(() => {
    const waitMs = Math.max(0, Math.min(QUIET_SENDING_MS, sinceMs + QUIET_SENDING_MS - realClock.now()));
    const timer = createDelayPolicy({ name: 'delivery-slow', delayMs: waitMs }).arm(() => setIsSlow(true));
    return () => timer.dispose();
  }, [sinceMs]);
  if (!isSlow) return null;
  return (
    <p className="tamb-delivery-notice" role="status" data-find-skip="">
      <KitSpinner size={11} borderWidth={1.5} inheritColor />
      {say(text.sending)}
    </p>
  );
}

export function NotDeliveredNotice() {
  const say = useTranslate();
  return (
    <p className="tamb-delivery-notice" role="status" data-find-skip="">
      <Icon name="clock" size={12} />
      {say(text.notDelivered)}
    </p>
  );
}

interface WaitingNoticeProps {
  isCancelled: boolean;
  /** Brings the message back to the composer. */
  onCancel: (() => void) | undefined;
}

export function WaitingNotice({ isCancelled, onCancel }: WaitingNoticeProps) {
  const say = useTranslate();
  const { name } = useAgentLabel(useRosterBot(useTranscriptInteractions().agentId));
  return (
    <div className="tamb-failed-send-actions" data-find-skip="">
      <span role="status">
        <Icon name="clock" size={12} />
        {say(isCancelled ? text.cancelled : text.waitsToBeSent, { name })}
      </span>
      {onCancel && !isCancelled && (
        <button type="button" onClick={onCancel}>
          {say(text.cancelSend)}
        </button>
      )}
    </div>
  );
}

/** Keeps its room once it was shown, so that the conversation doesn't jump when the message arrives. */
export function SentWhileOfflineNotice({ composedAtMs }: { composedAtMs: number | undefined }) {
  const texts = useTexts();
  const [shownMs, setShownMs] = useState(composedAtMs);
  if (composedAtMs !== undefined && composedAtMs !== shownMs) setShownMs(composedAtMs);
  if (shownMs === undefined) return null;
  const isCleared = composedAtMs === undefined;
  return (
    <p
      className={`tamb-sent-while-offline-notice${isCleared ? ' tamb-sent-while-offline-notice--cleared' : ''}`}
      role="status"
      aria-hidden={isCleared || undefined}
      data-find-skip=""
    >
      {texts.say(text.sentWhileOffline, { 0: formatTimeOfDay(texts, shownMs) })}
    </p>
  );
}
