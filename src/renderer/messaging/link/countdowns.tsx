import { useEffect, useReducer } from 'react';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { serviceClock } from '../../platform/timing/serviceClock.ts';
import { LinkPillButton } from './LinkPillButton.tsx';
import { text } from './messages.ts';

const everySecond = createPollingPolicy({ name: 'code-countdown', intervalMs: 1000, leading: false });

/** Zero once the moment has come, or when there is none. */
export function useSecondsUntil(atMs: number | null): number {
  const [, tick] = useReducer((count: number) => count + 1, 0);
  const seconds = atMs === null ? 0 : Math.max(0, Math.ceil((atMs - serviceClock.now()) / 1000));
  const isAhead = seconds > 0;
  useEffect(() => {
    if (!isAhead) return undefined;
    const ticking = everySecond.start(async () => tick());
    return () => ticking.dispose();
  }, [isAhead]);
  return seconds;
}

interface ResendButtonProps {
  resendAfterMs: number;
  isPending: boolean;
  isDisabled?: boolean;
  /** The last code no longer works, so the user needs a new one. */
  isNewCode: boolean;
  onSend(): void;
}

export function ResendButton({ resendAfterMs, isPending, isDisabled, isNewCode, onSend }: ResendButtonProps) {
  const say = useTranslate();
  const seconds = useSecondsUntil(resendAfterMs);
  const [now, later] = isNewCode ? [text.sendNew, text.sendNewIn] : [text.sendAgain, text.sendAgainIn];
  return (
    <LinkPillButton
      variant={isNewCode ? 'primary' : 'secondary'}
      disabled={isDisabled || seconds > 0}
      isPending={isPending}
      onClick={onSend}
    >
      {seconds > 0 ? say(later, { seconds }) : say(now)}
    </LinkPillButton>
  );
}

interface RetryButtonProps {
  retryAfterMs: number | null;
  isPending: boolean;
  onSend(): void;
}

interface WaitTexts {
  now: MessageId;
  seconds: MessageId;
  minutes: MessageId;
}

const retryTexts = {
  now: text.tryAgain,
  seconds: text.tryAgainInSeconds,
  minutes: text.tryAgainInMinutes,
};

/** In seconds below a minute, and otherwise in minutes, rounded up. */
export function waitText(say: Texts['say'], seconds: number, texts: WaitTexts = retryTexts): string {
  if (seconds <= 0) return say(texts.now);
  return seconds < 60
    ? say(texts.seconds, { seconds })
    : say(texts.minutes, { minutes: Math.ceil(seconds / 60) });
}

export function RetryButton({ retryAfterMs, isPending, onSend }: RetryButtonProps) {
  const say = useTranslate();
  const seconds = useSecondsUntil(retryAfterMs);
  return (
    <LinkPillButton variant="primary" disabled={seconds > 0} isPending={isPending} onClick={onSend}>
      {waitText(say, seconds)}
    </LinkPillButton>
  );
}
