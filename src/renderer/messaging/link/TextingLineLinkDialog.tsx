import { type ComponentProps, type ReactNode, useEffect, useRef, useState } from 'react';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
import type { MessagingOffer } from '../../client/channels/messagingPrompt.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitDialog, KitDialogClose } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { useStepFocus } from '../../platform/app-kit/dialog/useStepFocus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { FIRST_STEP, type LinkStep } from './linkStep.ts';
import { LinkPillButton } from './LinkPillButton.tsx';
import { text } from './messages.ts';
import { AddressStep, newTypedAddress } from './steps/AddressStep.tsx';
import { CodeEntryForm } from './steps/CodeEntryForm.tsx';
import { LinkedElsewhereStep, LinkedStep, MoveConfirmStep, DeadEndStep } from './steps/outcomes.tsx';
import { CodeEndedStep, DidntGetItStep, RateLimitedStep, SendFailedStep } from './steps/resending.tsx';
import { CallFailureContext, StepFace } from './steps/StepFace.tsx';
import './textingLineLink.css';
import { useTextedBot } from './useTextedBot.ts';
import { type TextingLineLink, useTextingLineLink } from './useTextingLineLink.ts';

export interface TextingLineLinkDialogProps {
  /** For an offer that nobody asked for: the dialog first says what it is about. */
  intro?: Pick<MessagingOffer, 'prefill' | 'isEligible'>;
  onClose(): void;
  onAtIntroChange?(isAtIntro: boolean): void;
}

/** Links the user's phone to the number under which Bots are texted. */
export function TextingLineLinkDialog({ intro, onClose, onAtIntroChange }: TextingLineLinkDialogProps) {
  const [firstStep] = useState<LinkStep>(intro?.isEligible === false ? { kind: 'unavailable' } : FIRST_STEP);
  const { textingLine } = useClient();
  const link = useTextingLineLink(textingLine, firstStep);
  // The store recognises a new phone by those that were linked before.
  useEffect(() => textingLine.load(), [textingLine]);
  const [isOpen, setOpen] = useState(true);
  const [hasBegun, setHasBegun] = useState(false);
  const showsIntro = intro !== undefined && !hasBegun && link.step === firstStep;
  const isAtIntro = showsIntro && !link.send.isPending;
  useEffect(() => onAtIntroChange?.(isAtIntro), [isAtIntro, onAtIntroChange]);

  const close = () => setOpen(false);
  const { kind } = link.step;
  const [typed, onTyped, forgetTyped] = useTypedForm('texting-line-address', newTypedAddress);
  useEffect(() => {
    if (kind === 'linked') forgetTyped();
  }, [kind, forgetTyped]);
  const body = useRef<HTMLDivElement>(null);
  // An Enter that was meant for a chat mustn't accept the offer, and one that was meant for the code mustn't take the
  // number from another account.
  const isHeldBack = showsIntro || kind === 'move_confirm';
  useStepFocus({
    body,
    step: [kind, showsIntro, link.confirm.isPending].join(),
    targetIn: (step) => (isHeldBack ? step : fieldOrButtonIn(step)),
  });

  return (
    <KitDialog
      open={isOpen}
      onOpenChange={close}
      onTransitionStatusChange={onClose}
      size="sm"
      isAnimated
      isUnasked={intro !== undefined}
      // The code that has come to the phone can be typed only here, and another one may be long in coming.
      disablePointerDismissal={'sent' in link.step}
      initialFocus={() => body.current && (showsIntro ? body.current : fieldOrButtonIn(body.current))}
      className="tamb-link-dialog"
    >
      <CallFailureContext value={link.failure}>
        <div ref={body} className="tamb-link-dialog__body" tabIndex={-1}>
          {showsIntro && kind === 'enter_address' ? (
            <IntroStep
              prefill={intro.prefill}
              link={link}
              onBegin={() => setHasBegun(true)}
              onDecline={close}
            />
          ) : (
            <CurrentStep link={link} address={{ typed, onTyped }} onClose={close} />
          )}
        </div>
      </CallFailureContext>
      <KitDialogClose />
    </KitDialog>
  );
}

/** The choice of a country has an input of its own, which no key reaches. */
const fieldOrButtonIn = (body: HTMLElement) =>
  body.querySelector<HTMLElement>('input:enabled:not([tabindex="-1"])') ??
  body.querySelector<HTMLElement>('button:enabled');

interface IntroStepProps {
  prefill: MessagingOffer['prefill'];
  link: TextingLineLink;
  onBegin(): void;
  onDecline(): void;
}

function IntroStep({ prefill, link, onBegin, onDecline }: IntroStepProps) {
  const say = useTranslate();
  const { name } = useTextedBot();
  const title = say(text.textBot, { name });
  if (!prefill)
    return (
      <StepFace
        mood="happy"
        title={title}
        detail={say(text.introDetail)}
        actions={
          <>
            <LinkPillButton variant="primary" onClick={onBegin}>
              {say(text.linkPhone)}
            </LinkPillButton>
            <LinkPillButton variant="ghost" onClick={onDecline}>
              {say(text.notNow)}
            </LinkPillButton>
          </>
        }
      />
    );
  const { prefillId, maskedAddress } = prefill;
  const { isPending } = link.send;
  return (
    <StepFace
      mood="happy"
      title={title}
      detail={say(text.introPrefilled, { address: maskedAddress })}
      actions={
        <>
          <LinkPillButton
            variant="primary"
            isPending={isPending}
            onClick={() => link.send.dispatch({ kind: 'prefill', prefillId, maskedAddress })}
          >
            {say(text.sendCode)}
          </LinkPillButton>
          <LinkPillButton variant="ghost" disabled={isPending} onClick={onBegin}>
            {say(text.useAnother)}
          </LinkPillButton>
        </>
      }
    />
  );
}

interface CurrentStepProps {
  link: TextingLineLink;
  address: Pick<ComponentProps<typeof AddressStep>, 'typed' | 'onTyped'>;
  onClose(): void;
}

function CurrentStep({ link, address, onClose }: CurrentStepProps): ReactNode {
  const { step } = link;
  switch (step.kind) {
    case 'enter_address':
      return <AddressStep {...{ step, link }} {...address} />;
    case 'enter_code':
      return (
        <CodeEntryForm
          step={step}
          code={link.code}
          isConfirming={link.confirm.isPending}
          onCodeChange={link.setCode}
          onSubmit={(code) => link.confirm.dispatch(step.sent, code, false)}
          onChangeNumber={() => link.apply({ kind: 'change_number' })}
          onDidntGetIt={() => link.apply({ kind: 'didnt_get_it' })}
        />
      );
    case 'didnt_get_it':
      return <DidntGetItStep {...{ step, link }} />;
    case 'code_ended':
      return <CodeEndedStep {...{ step, link }} />;
    case 'send_failed':
      return <SendFailedStep {...{ step, link }} />;
    case 'rate_limited':
      return <RateLimitedStep {...{ step, link }} />;
    case 'move_confirm':
      return <MoveConfirmStep {...{ step, link }} />;
    case 'linked':
      return <LinkedStep {...{ step, onClose }} />;
    case 'linked_elsewhere':
      return <LinkedElsewhereStep {...{ step, link }} />;
    case 'no_line':
    case 'unavailable':
      return <DeadEndStep kind={step.kind} onClose={onClose} />;
  }
}
