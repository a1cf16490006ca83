import type { SlackConnectStep, SlackStepOf } from '../../../client/slack-app/step.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { AppNote, AppWaitingNote } from '../../workspace-app/notes.tsx';
import { StepAction } from '../../workspace-app/StepAction.tsx';
import { BLOCK_TEXTS } from '../stepTexts.ts';
import { text } from '../messages.ts';
import { Problem, StepFace, useStepPlace } from '../StepFace.tsx';
import { useSecondsLeft } from '../../../platform/timing/useSecondsLeft.ts';
import { PlaceRow } from './installed.tsx';

const BUSY_TEXTS: Partial<Record<SlackConnectStep['kind'], (typeof text)[keyof typeof text]>> = {
  installing: text.installing,
  checking: text.checking,
  updating: text.updating,
  disconnecting: text.disconnecting,
  pending_admin_approval: text.redirecting,
};

export function Busy({ step, look }: { step: SlackConnectStep; look: 'connected' | 'plain' }) {
  const say = useTranslate();
  const { agentName, workspaceName } = useStepPlace().model;
  return (
    <StepFace>
      {look === 'connected' && <PlaceRow name={workspaceName} />}
      <AppWaitingNote>{say(BUSY_TEXTS[step.kind] ?? text.loading, { agentName })}</AppWaitingNote>
    </StepFace>
  );
}

export function Unavailable({ step: { reason } }: { step: SlackStepOf<'unavailable'> }) {
  const say = useTranslate();
  const { agentName } = useStepPlace().model;
  return (
    <StepFace
      subtitle={say(reason === 'not_published' ? text.notPublished : text.unavailable, { agentName })}
    />
  );
}

export function Blocked({ step }: { step: SlackStepOf<'blocked'> }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  const { agentName } = useStepPlace().model;
  const secondsLeft = useSecondsLeft(step.retryAfterSeconds ?? 0);
  const reason = step.isRetrying ? text.rateLimitedRetrying : BLOCK_TEXTS[step.reason];
  return (
    <StepFace
      actions={
        !step.isRetrying && (
          <StepAction
            variant="primary"
            disabled={secondsLeft > 0}
            label={secondsLeft > 0 ? text.tryIn : text.tryAgain}
            values={{ seconds: String(secondsLeft) }}
            needsLook={step.reason === 'approval_denied'}
            onPress={slackApp.retry}
          />
        )
      }
    >
      <Problem>{say(reason, { agentName })}</Problem>
      {step.reason === 'unknown' && step.slackError && (
        <AppNote icon="info">{say(text.slackSays, { error: step.slackError })}</AppNote>
      )}
    </StepFace>
  );
}

export function Failed({ step: { retry } }: { step: SlackStepOf<'failed'> }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  return (
    <StepFace actions={<StepAction variant="primary" label={text.tryAgain} onPress={slackApp.retry} />}>
      <Problem>{say(retry.kind === 'load_state' ? text.somethingWrong : text.failed)}</Problem>
    </StepFace>
  );
}
