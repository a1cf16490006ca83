import { joinPhrasePieces } from '../../../../foundation/messages/joinPhrasePieces.ts';
import { phoneText } from '../../../platform/app-kit/fields/phoneCountry.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { LinkStep } from '../linkStep.ts';
import { LinkPillButton } from '../LinkPillButton.tsx';
import { text } from '../messages.ts';
import { useTextedBot } from '../useTextedBot.ts';
import type { TextingLineLink } from '../useTextingLineLink.ts';
import { StepFace } from './StepFace.tsx';

export function MoveConfirmStep({
  step,
  link,
}: {
  step: Extract<LinkStep, { kind: 'move_confirm' }>;
  link: TextingLineLink;
}) {
  const say = useTranslate();
  const { address, sent, code } = step;
  const { isPending } = link.confirm;
  return (
    <StepFace
      title={say(address.kind === 'apple_id_email' ? text.moveEmail : text.moveNumber)}
      detail={say(text.moveDetail)}
      actions={
        <>
          <LinkPillButton
            variant="primary"
            isPending={isPending}
            onClick={() => link.confirm.dispatch(sent, code, true)}
          >
            {say(text.moveHere)}
          </LinkPillButton>
          <LinkPillButton
            variant="ghost"
            disabled={isPending}
            onClick={() => link.apply({ kind: 'change_number' })}
          >
            {say(text.useAnother)}
          </LinkPillButton>
        </>
      }
    />
  );
}

export function LinkedStep({
  step,
  onClose,
}: {
  step: Extract<LinkStep, { kind: 'linked' }>;
  onClose(): void;
}) {
  const { say, locale } = useTexts();
  const { name } = useTextedBot();
  const { lineNumber, maskedAddress, arrivedAsSms, wasAlreadyLinked } = step;
  const number = lineNumber ? say(text.lineIs, { line: phoneText(lineNumber) }) : say(text.lineFollows);
  const detail = wasAlreadyLinked ? say(text.alreadyLinkedDetail, { address: maskedAddress }) : number;
  return (
    <StepFace
      mood="happy"
      title={wasAlreadyLinked ? say(text.alreadyLinked) : say(text.canTextNow, { name })}
      detail={joinPhrasePieces(locale, [detail, arrivedAsSms && say(text.arrivedAsSms)])}
      actions={
        <LinkPillButton variant="primary" onClick={onClose}>
          {say(text.done)}
        </LinkPillButton>
      }
    />
  );
}

export function LinkedElsewhereStep({
  step,
  link,
}: {
  step: Extract<LinkStep, { kind: 'linked_elsewhere' }>;
  link: TextingLineLink;
}) {
  const say = useTranslate();
  return (
    <StepFace
      mood="thinking"
      title={say(text.linkedElsewhere)}
      detail={say(text.linkedElsewhereDetail, { address: step.maskedAddress })}
      actions={
        <LinkPillButton onClick={() => link.apply({ kind: 'change_number' })}>
          {say(text.useAnother)}
        </LinkPillButton>
      }
    />
  );
}

const NO_WAY_ON = {
  no_line: [text.noLine, text.noLineDetail],
  unavailable: [text.unavailable, text.unavailableDetail],
} as const;

export function DeadEndStep({ kind, onClose }: { kind: keyof typeof NO_WAY_ON; onClose(): void }) {
  const say = useTranslate();
  const [title, detail] = NO_WAY_ON[kind];
  return (
    <StepFace
      mood="sleeping"
      title={say(title)}
      detail={say(detail)}
      actions={<LinkPillButton onClick={onClose}>{say(text.close)}</LinkPillButton>}
    />
  );
}
