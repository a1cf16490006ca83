import { useEffect, useRef, useState } from 'react';
import { useAction } from '../../client/actions/useAction.ts';
import type { EndedCall } from '../../client/speech/calls/callFeedback.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import './feedbackCard.css';

/** Long enough to be noticed. Whoever has nothing to say needn't put the question away. */
const ASKED_FOR_MS = 30_000;

/** Asks how a call was, and then why. */
export function VoiceCallFeedbackCard({ call, onGone }: { call: EndedCall; onGone(): void }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { feedback } = useClient().voiceCalls;
  const [rating, setRating] = useState<'up' | 'down' | null>(null);
  const [comment, setComment] = useState('');
  const [hasFailed, setHasFailed] = useState(false);
  const sending = useAction(async (given: 'up' | 'down') => {
    const hasArrived = await feedback.submit(call, { rating: given, comment });
    setHasFailed(!hasArrived);
    if (!hasArrived) return;
    showToast({ kind: 'success', text: say(text.feedbackSent) });
    onGone();
  });
  const field = useRef<HTMLInputElement>(null);
  // The button that was pressed has gone.
  useEffect(() => {
    if (rating !== null) field.current?.focus();
  }, [rating]);
  const dismiss = () => {
    // It may go by itself, while the user is somewhere else.
    const hadFocus = Boolean(document.activeElement?.closest('.ui-banner'));
    feedback.dismiss();
    if (hadFocus) onGone();
  };
  const label = say(text.dismiss);
  if (rating === null)
    return (
      <KitNotice
        icon="phone"
        title={say(text.howWasIt, { name: call.agentName })}
        dismiss={{ kind: 'timed', label, durationMs: ASKED_FOR_MS }}
        onDismiss={dismiss}
        actions={
          <>
            <KitBannerButton kind="secondary" onClick={() => setRating('up')}>
              {say(text.wasGood)}
            </KitBannerButton>
            <KitBannerButton kind="secondary" onClick={() => setRating('down')}>
              {say(text.wasBad)}
            </KitBannerButton>
          </>
        }
      />
    );
  return (
    <KitNotice
      // Were the pressed button made into the one that sends, the same press would send.
      key="why"
      icon="phone"
      title={say(rating === 'up' ? text.whatWasGood : text.whatWasBad)}
      dismiss={{ kind: 'close', label }}
      onDismiss={dismiss}
      body={
        <form
          id="voice-call-feedback"
          className="tamb-call-feedback"
          onSubmit={(event) => {
            event.preventDefault();
            sending.dispatch(rating);
          }}
        >
          <input
            ref={field}
            className="tamb-kit-input"
            dir="auto"
            maxLength={10_000}
            aria-label={say(text.comment)}
            placeholder={say(text.comment)}
            value={comment}
            readOnly={sending.isPending}
            onChange={({ target }) => setComment(target.value)}
          />
          {hasFailed && <p role="alert">{say(text.feedbackNotSent)}</p>}
        </form>
      }
      actions={
        <KitBannerButton
          kind="primary"
          type="submit"
          form="voice-call-feedback"
          isPending={sending.isPending}
        >
          {say(text.sendFeedback)}
        </KitBannerButton>
      }
    />
  );
}
