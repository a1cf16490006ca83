import { type ReactNode, useId, useRef, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import type { CeremonyProblem, CodeProblem, EnrollmentStep } from '../../client/vault/passkeys.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import {
  KitDialogAction,
  KitDialogActions,
  KitDialogActionsSpacer,
} from '../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogClose,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { useStepFocus } from '../../platform/app-kit/dialog/useStepFocus.ts';
import { KitCodeInput } from '../../platform/app-kit/fields/KitCodeInput.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { firstControl } from '../../platform/ui-kit/dialog/DialogRoot.tsx';
import { ProgressRingGlyph } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { text } from './messages.ts';
import './passkeys.css';

const CODE_LENGTH = 6;

const CODE_PROBLEMS: Record<CodeProblem, keyof typeof text> = {
  rejected: 'rejected',
  expired: 'codeExpired',
  locked: 'locked',
  cooldown: 'cooldown',
};
const CEREMONY_PROBLEMS: Record<CeremonyProblem, keyof typeof text> = {
  cancelled: 'ceremonyCancelled',
  expired: 'ceremonyExpired',
  failed: 'ceremonyFailed',
  unavailable: 'ceremonyUnavailable',
};

function titleOf({ kind }: EnrollmentStep): keyof typeof text {
  if (kind === 'done') return 'doneTitle';
  return kind === 'ready_to_register' || kind === 'registering' ? 'registerTitle' : 'codeTitle';
}

/** Adds the passkey with which the user approves purchases. */
export function PasskeyEnrollmentDialog({ step }: { step: EnrollmentStep }) {
  const say = useTranslate();
  const { passkey } = useClient();
  const formId = useId();
  const [code, setCode] = useState('');
  const run = (task: Promise<void>) => reportOutcome('passkey-enrollment', task);
  const sendCode = () => {
    setCode('');
    run(passkey.sendCode());
  };
  const verify = (typed: string) => {
    // A code that was refused is of no use, and would leave no room for the right one.
    if (typed.length === CODE_LENGTH) run(passkey.verifyCode(typed).finally(() => setCode('')));
  };

  const action = (label: keyof typeof text, onClick: () => void) => (
    <KitDialogAction variant="primary" onClick={onClick}>
      {say(text[label])}
    </KitDialogAction>
  );
  const busy = (label: keyof typeof text) => (
    <KitText as="p" color="secondary" role="status" className="tamb-passkey-busy">
      <ProgressRingGlyph indeterminate size="xs" /> {say(text[label])}
    </KitText>
  );
  const problem = (words: ReactNode) => (
    <KitText as="p" role="alert" color="red">
      {words}
    </KitText>
  );

  function faceOf(): { body: ReactNode; actions?: ReactNode } {
    switch (step.kind) {
      case 'intro':
        return { body: <KitText as="p">{say(text.intro)}</KitText>, actions: action('sendCode', sendCode) };
      case 'sending_code':
        return { body: busy('sending') };
      case 'enter_code':
      case 'verifying_code': {
        const fault = step.kind === 'enter_code' ? step.problem : undefined;
        const isChecking = step.kind === 'verifying_code';
        return {
          body: (
            <form
              id={formId}
              className="tamb-passkey-code"
              onSubmit={(event) => {
                event.preventDefault();
                verify(code);
              }}
            >
              <KitText as="p">{say(text.enterCode)}</KitText>
              <KitCodeInput
                length={CODE_LENGTH}
                label={say(text.code)}
                value={code}
                isDisabled={isChecking}
                isInvalid={fault === 'rejected'}
                onChange={setCode}
                onComplete={verify}
              />
              {isChecking && busy('verifying')}
              {fault && problem(say(text[CODE_PROBLEMS[fault]]))}
            </form>
          ),
          actions: !isChecking && (
            <>
              <KitDialogAction variant="ghost" onClick={sendCode}>
                {say(text.newCode)}
              </KitDialogAction>
              <KitDialogAction
                variant="primary"
                type="submit"
                form={formId}
                disabled={code.length < CODE_LENGTH}
              >
                {say(text.verify)}
              </KitDialogAction>
            </>
          ),
        };
      }
      case 'refused':
        return {
          body: problem(step.message || say(text.refused)),
          actions: action('tryAgain', passkey.retryEnrollment),
        };
      case 'failed':
        return { body: problem(say(text.failed)), actions: action('tryAgain', passkey.retryEnrollment) };
      case 'ready_to_register':
        return {
          body: (
            <>
              <KitText as="p">{say(text.ready)}</KitText>
              {step.problem && problem(say(text[CEREMONY_PROBLEMS[step.problem]]))}
            </>
          ),
          actions: action('open', () => run(passkey.register())),
        };
      case 'registering':
        return {
          body: busy('registering'),
          actions: (
            <>
              {/* At the other end, since people press the same spot again until the browser shows the page. */}
              <KitDialogAction variant="ghost" onClick={passkey.cancelEnrollment}>
                {say(text.cancel)}
              </KitDialogAction>
              <KitDialogActionsSpacer />
            </>
          ),
        };
      case 'done':
        return {
          body: <KitText as="p">{say(text.done)}</KitText>,
          actions: action('finish', passkey.finishEnrollment),
        };
    }
  }
  const dialog = useRef<HTMLDivElement>(null);
  useStepFocus({
    body: dialog,
    step: step.kind,
    // The next Enter may still be meant for the previous step, and mustn't cancel what that one began.
    targetIn: (element) => (step.kind === 'registering' ? null : firstControl(element)),
  });
  const { body, actions } = faceOf();
  return (
    <KitDialog
      open
      ref={dialog}
      initialFocus={step.kind === 'enter_code' ? 'first-control' : 'primary-action'}
      onClose={step.kind === 'done' ? passkey.finishEnrollment : passkey.cancelEnrollment}
    >
      <KitDialogHeader>
        <KitDialogTitle>{say(text[titleOf(step)])}</KitDialogTitle>
      </KitDialogHeader>
      <KitDialogBody>{body}</KitDialogBody>
      {actions && <KitDialogActions>{actions}</KitDialogActions>}
      <KitDialogClose />
    </KitDialog>
  );
}
