import { use } from 'react';
import { KitCodeInput } from '../../../platform/app-kit/fields/KitCodeInput.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useSecondsUntil, waitText } from '../countdowns.tsx';
import { LinkPillButton } from '../LinkPillButton.tsx';
import { type CodeProblem, type LinkStep, RESEND_LIMIT } from '../linkStep.ts';
import { text } from '../messages.ts';
import { CallFailureContext, StepFace } from './StepFace.tsx';

const LINK_CODE_LENGTH = 6;

const limitTexts = { now: text.limitedNow, seconds: text.limitedSeconds, minutes: text.limitedMinutes };

const PROBLEM_TEXTS = {
  link_failed: text.linkFailed,
  confirm_limited: text.confirmLimited,
  resend_failed: text.resendFailed,
};

function CodeProblemText({ problem }: { problem: CodeProblem }) {
  const say = useTranslate();
  const seconds = useSecondsUntil(problem.kind === 'rate_limited' ? problem.retryAfterMs : null);
  if (problem.kind === 'wrong_code') return say(text.wrongCode, { count: problem.triesLeft });
  return problem.kind === 'rate_limited'
    ? waitText(say, seconds, limitTexts)
    : say(PROBLEM_TEXTS[problem.kind]);
}

interface CodeEntryFormProps {
  step: Extract<LinkStep, { kind: 'enter_code' }>;
  code: string;
  isConfirming: boolean;
  onCodeChange(code: string): void;
  onSubmit(code: string): void;
  onChangeNumber(): void;
  onDidntGetIt(): void;
}

export function CodeEntryForm(props: CodeEntryFormProps) {
  const { step, code, isConfirming, onCodeChange, onSubmit, onChangeNumber, onDidntGetIt } = props;
  const say = useTranslate();
  const { address, sent, sends, problem } = step;
  const isWhole = (typed: string) => /^\d{6}$/.test(typed);
  const submit = (typed: string) => {
    if (isWhole(typed) && !isConfirming) onSubmit(typed);
  };
  // A complete code is sent automatically, but only once.
  const mayRepeat = Boolean(problem ?? use(CallFailureContext)) && isWhole(code);
  return (
    <form
      className="tamb-link-step"
      onSubmit={(event) => {
        event.preventDefault();
        submit(code);
      }}
    >
      <StepFace
        mood={problem ? 'thinking' : 'working'}
        title={say(text.typeCode)}
        detail={say(text.sentTo, { address: sent.maskedAddress })}
        actions={
          <>
            {mayRepeat && (
              <LinkPillButton type="submit" variant="primary" isPending={isConfirming}>
                {say(text.tryAgain)}
              </LinkPillButton>
            )}
            <div className="tamb-link-step__links">
              <Button variant="ghost" onClick={onChangeNumber}>
                {say(address.kind === 'apple_id_email' ? text.changeEmail : text.changeNumber)}
              </Button>
              {sends < RESEND_LIMIT && (
                <Button variant="ghost" onClick={onDidntGetIt}>
                  {say(text.didntGetIt)}
                </Button>
              )}
            </div>
          </>
        }
      >
        <KitCodeInput
          length={LINK_CODE_LENGTH}
          label={say(text.codeLabel, { length: LINK_CODE_LENGTH })}
          value={code}
          isDisabled={isConfirming}
          isInvalid={problem?.kind === 'wrong_code'}
          onChange={(typed) => onCodeChange(typed.replaceAll(/\D/g, ''))}
          onComplete={submit}
        />
        {problem && (
          <KitText as="p" role={problem.kind === 'rate_limited' ? undefined : 'alert'} color="red">
            <CodeProblemText problem={problem} />
          </KitText>
        )}
      </StepFace>
    </form>
  );
}
