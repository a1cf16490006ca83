import { phoneText } from '../../../platform/app-kit/fields/phoneCountry.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { ResendButton, RetryButton } from '../countdowns.tsx';
import { type LinkAddress, type LinkStep, RESEND_LIMIT } from '../linkStep.ts';
import { LinkPillButton } from '../LinkPillButton.tsx';
import { text } from '../messages.ts';
import type { TextingLineLink } from '../useTextingLineLink.ts';
import { StepFace } from './StepFace.tsx';

interface StepProps<Kind extends LinkStep['kind']> {
  step: Extract<LinkStep, { kind: Kind }>;
  link: TextingLineLink;
}

/** Where to look for the code. */
function AddressLineText({ address, lineNumber }: { address: LinkAddress; lineNumber: string | null }) {
  const say = useTranslate();
  const isEmail = address.kind === 'apple_id_email';
  if (!lineNumber) return say(isEmail ? text.lookEmail : text.lookPhone);
  return say(isEmail ? text.lookEmailLine : text.lookPhoneLine, { line: phoneText(lineNumber) });
}

function ChangeNumberButton({ address, link }: { address: LinkAddress; link: TextingLineLink }) {
  const say = useTranslate();
  return (
    <LinkPillButton variant="ghost" onClick={() => link.apply({ kind: 'change_number' })}>
      {say(address.kind === 'apple_id_email' ? text.changeEmail : text.changeNumber)}
    </LinkPillButton>
  );
}

export function DidntGetItStep({ step, link }: StepProps<'didnt_get_it'>) {
  const say = useTranslate();
  const { address, sent } = step;
  return (
    <StepFace
      mood="thinking"
      title={say(text.canTakeMinute)}
      detail={<AddressLineText address={address} lineNumber={sent.lineNumber || null} />}
      actions={
        <>
          <ResendButton
            resendAfterMs={sent.resendAfterMs}
            isPending={link.send.isPending}
            isNewCode={false}
            onSend={() => link.send.dispatch(address)}
          />
          <div className="tamb-link-step__links">
            <Button variant="ghost" onClick={() => link.apply({ kind: 'change_number' })}>
              {say(address.kind === 'apple_id_email' ? text.changeEmail : text.changeNumber)}
            </Button>
            <Button variant="ghost" onClick={() => link.apply({ kind: 'got_it' })}>
              {say(text.typeIt)}
            </Button>
          </div>
        </>
      }
    />
  );
}

export function CodeEndedStep({ step, link }: StepProps<'code_ended'>) {
  const say = useTranslate();
  const { address, sent, sends, reason } = step;
  const hasExpired = reason === 'expired';
  const canResend = sends < RESEND_LIMIT;
  const detail = hasExpired ? text.expiredDetail : text.tooManyTriesDetail;
  return (
    <StepFace
      mood="thinking"
      title={say(hasExpired ? text.expired : text.tooManyTries)}
      detail={say(canResend ? detail : text.noMoreCodes)}
      actions={
        <>
          {canResend && (
            <ResendButton
              resendAfterMs={sent.resendAfterMs}
              isPending={link.send.isPending}
              isNewCode
              onSend={() => link.send.dispatch(address)}
            />
          )}
          <ChangeNumberButton {...{ address, link }} />
        </>
      }
    />
  );
}

const addressTextOf = (address: LinkAddress) =>
  address.kind === 'phone'
    ? phoneText(address.number)
    : address.kind === 'prefill'
      ? address.maskedAddress
      : address.email;

export function SendFailedStep({ step, link }: StepProps<'send_failed'>) {
  const say = useTranslate();
  const { address, lineNumber, retryAfterMs } = step;
  return (
    <StepFace
      mood="thinking"
      title={say(text.sendFailed)}
      detail={
        lineNumber
          ? say(text.sendFailedLine, { line: phoneText(lineNumber), address: addressTextOf(address) })
          : say(text.sendFailedDetail)
      }
      actions={
        <>
          <RetryButton
            retryAfterMs={retryAfterMs}
            isPending={link.send.isPending}
            onSend={() => link.send.dispatch(address)}
          />
          <ChangeNumberButton {...{ address, link }} />
        </>
      }
    />
  );
}

export function RateLimitedStep({ step, link }: StepProps<'rate_limited'>) {
  const say = useTranslate();
  return (
    <StepFace
      mood="sleeping"
      title={say(text.manyCodes)}
      detail={say(text.manyCodesDetail)}
      actions={
        <RetryButton
          retryAfterMs={step.retryAfterMs}
          isPending={false}
          onSend={() => link.apply({ kind: 'change_number' })}
        />
      }
    />
  );
}
