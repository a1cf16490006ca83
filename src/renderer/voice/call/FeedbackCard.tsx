import { useEffect, useRef, useState } from 'react';
import { useAction } from '../../client/actions/useAction.ts';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
import type { EndedCall } from '../../client/speech/calls/callFeedback.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './feedbackCard.css';

/** Long enough to be noticed. Whoever has nothing to say needn't put the question away. */
const ASKED_FOR_MS = 30_000;

interface FeedbackForm {
  rating: 'up' | 'down' | null;
  comment: string;
}

/** Asks how a call was, and then why. */
export function VoiceCallFeedbackCard({ call, onGone }: { call: EndedCall; onGone(): void }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { feedback } = useClient().voiceCalls;
  const [{ rating, comment }, setForm, forget] = useTypedForm<FeedbackForm>(
    `voice-call-feedback:${call.callId}`,
    { rating: null, comment: '' },
  );
  const [hasFailed, setHasFailed] = useState(false);
  const sending = useAction(async (given: 'up' | 'down') => {
    const hasArrived = await feedback.submit(call, { rating: given, comment });
    setHasFailed(!hasArrived);
    if (!hasArrived) return;
    forget();
    showToast({ kind: 'success', text: say(text.feedbackSent) });
    onGone();
  });
  const field = useRef<HTMLInputElement>(null);
  const hasJustRated = useRef(false);
  const rate = (given: 'up' | 'down') => {
    hasJustRated.current = true;
    setForm((form) => ({ ...form, rating: given }));
  };
  useEffect(() => {
    // The button that was pressed has gone. Whoever only comes back to the chat keeps the focus where it is.
    if (rating !== null && hasJustRated.current) field.current?.focus();
  }, [rating]);
  const dismiss = () => {
    // It may go by itself, while the user is somewhere else.
    const hadFocus = Boolean(document.activeElement?.closest('.ui-banner'));
    forget();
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
            <KitBannerButton kind="secondary" onClick={() => rate('up')}>
              {say(text.wasGood)}
            </KitBannerButton>
            <KitBannerButton kind="secondary" onClick={() => rate('down')}>
              {say(text.wasBad)}
            </KitBannerButton>
          </>
        }
      />
    );
  return (
    <KitNotice
      // Without a key, the pressed button would become the one that sends, and the same press would send.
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
            onChange={({ target }) => setForm((form) => ({ ...form, comment: target.value }))}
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
