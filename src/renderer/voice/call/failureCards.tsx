import type { CallFailure } from '../../client/speech/calls/callFailure.ts';
import type { FailedCall } from '../../client/speech/calls/callSnapshot.ts';
import { KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { voiceCallFailureText, voiceCallUsageLimitText } from './failureTexts.ts';

function VoiceCallUsageLimitCard({
  failure,
  onBackToChat,
}: {
  failure: Extract<CallFailure, { kind: 'usage_limit' }>;
  onBackToChat(): void;
}) {
  const texts = useTexts();
  const { title, body } = voiceCallUsageLimitText(failure, texts);
  return (
    <div data-voice-call-failure="usage_limit">
      <KitNotice
        role="alert"
        sentiment="danger"
        icon="gauge"
        title={title}
        body={body}
        actions={
          <KitBannerButton kind="primary" onClick={onBackToChat}>
            {texts.say(text.backToChat)}
          </KitBannerButton>
        }
      />
    </div>
  );
}

/** Says why there is no call any more, until the user has read it. */
export function VoiceCallFailureCard({
  call,
  onCallAgain,
  onBackToChat,
}: {
  call: FailedCall;
  onCallAgain(): void;
  onBackToChat(): void;
}) {
  const texts = useTexts();
  const { failure, agentName: name, connectedAtMs } = call;
  if (failure.kind === 'usage_limit') return <VoiceCallUsageLimitCard {...{ failure, onBackToChat }} />;
  const { title, detail } = voiceCallFailureText(failure, { name, wasLive: connectedAtMs !== null }, texts);
  return (
    <div data-voice-call-failure={failure.kind}>
      <KitNotice
        role="alert"
        sentiment="danger"
        icon="phone-off"
        title={title}
        body={detail}
        actions={
          <>
            {failure.kind !== 'realtime_not_configured' && (
              <KitBannerButton kind="secondary" onClick={onCallAgain}>
                {texts.say(text.callAgain)}
              </KitBannerButton>
            )}
            <KitBannerButton kind="link" onClick={onBackToChat}>
              {texts.say(text.backToChat)}
            </KitBannerButton>
          </>
        }
      />
    </div>
  );
}
