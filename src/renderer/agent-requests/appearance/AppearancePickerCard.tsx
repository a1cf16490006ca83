import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { standardAvatarShapes } from '../../../foundation/model/bots/avatarShapes.ts';
import { noteBotUpdated } from '../../avatars/botReactions.ts';
import { outcomeOfFailure } from '../../chat/answers/answerEntry.ts';
import { AnswerButton, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { useAnswer } from '../../chat/answers/useAnswer.ts';
import { useLocalAnswer } from '../../chat/answers/useLocalAnswer.ts';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useRosterBot } from '../../chat/entry-views/pieces/useRosterBot.ts';
import type { Appearance } from '../../client/answers/answerKinds.ts';
import { blankRow, canRename } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { AvatarMark } from '../../platform/app-kit/avatar/AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import { KitCharacterPicker } from '../../platform/app-kit/avatar/KitCharacterPicker.tsx';
import { KitSurface } from '../../platform/app-kit/surface/KitSurface.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import './appearance.css';
import { text } from './messages.ts';

const MASCOT_PX = 72;

export function AppearancePickerEntry({ entry, agentId }: CardViewProps<SendMessageEntry>) {
  if (!useExposedGate('tamb_appearance_picker_card')) return null;
  return (
    <RequestEntry entry={entry}>
      <AppearancePickerCard entry={entry} agentId={agentId} />
    </RequestEntry>
  );
}

function AppearancePickerCard({ entry, agentId }: { entry: SendMessageEntry; agentId: string }) {
  const say = useTranslate();
  const { roster } = useClient();
  // In a group chat the card is about the member that sent it.
  const botId = entry.author?.id ?? agentId;
  const bot = useRosterBot(botId) ?? blankRow(botId);
  const draft = useLocalAnswer('appearance-draft', agentId, entry.id);
  const answer = useAnswer(entry, {
    area: 'appearance-picker',
    given: 'appearance-saved',
    choiceOf: () => 'save',
    decide: (wish: Appearance) => wish,
    send: (sent) =>
      roster
        .updateAgent(botId, { avatarShape: sent.shape, avatarColor: sent.color })
        .then(() => noteBotUpdated(botId))
        .then(() => ({ kind: 'landed', sent }) as const, outcomeOfFailure),
  });
  if (answer.sent) return <AppearanceSavedFace botId={botId} {...answer.sent} />;
  if (!canRename(bot))
    return (
      <RequestCard icon="palette" title={say(text.title)} isWaiting={false}>
        <RequestText>{say(text.notOwner)}</RequestText>
      </RequestCard>
    );

  const look = draft.value ?? { shape: avatarShapeOf(bot), color: avatarColorOf(bot) };
  const save = (
    <AnswerButton
      answer={answer}
      choice="save"
      variant="primary"
      runningLabel={say(text.saving)}
      onAnswer={() => void answer.answer(look)}
    >
      {say(text.save)}
    </AnswerButton>
  );
  return (
    <RequestCard icon="palette" title={say(text.title)} isWaiting={false} answer={answer} actions={save}>
      <div className="tamb-appearance" inert={!answer.canAnswer}>
        <AvatarMark avatarKey={botId} {...look} fillPx={MASCOT_PX} />
        <KitCharacterPicker
          {...look}
          shapes={standardAvatarShapes}
          onShape={(shape) => draft.record({ ...look, shape })}
          onColor={(color) => draft.record({ ...look, color })}
        />
      </div>
    </RequestCard>
  );
}

function AppearanceSavedFace({ botId, ...look }: Appearance & { botId: string }) {
  const say = useTranslate();
  return (
    <KitSurface surface="elevated">
      <div className="tamb-appearance" data-saved>
        <AvatarMark avatarKey={botId} {...look} fillPx={MASCOT_PX} />
        <p role="status">{say(text.saved)}</p>
      </div>
    </KitSurface>
  );
}
