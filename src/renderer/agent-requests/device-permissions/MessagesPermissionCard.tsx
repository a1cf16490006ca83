import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { outcomeOfCall } from '../../chat/answers/answerEntry.ts';
import { AnswerButton, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { useAnswer } from '../../chat/answers/useAnswer.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { MessagesAppIcon } from '../local-tools/MessagesAppIcon.tsx';
import { text } from './messages.ts';
import { type DevicePermission, LivePermissionCard, PermissionOutcomeCard } from './permissionCards.tsx';

type Wish = 'continue' | 'skip';

export function MessagesPermissionCard({
  entry,
  permission,
}: {
  entry: SendMessageEntry;
  permission: DevicePermission;
}) {
  const say = useTranslate();
  const { desktop, machines } = useClient();
  const { status, superseded, machineLabel } = permission;
  const place = useStoreSelector(machines.snapshots, (read) => {
    const list = shownValue(read);
    // A failed read is repeated after a reconnect.
    if (!list && read.status !== 'unavailable') return 'unknown';
    const here = list?.machines.find(({ isCurrent }) => isCurrent);
    return !machineLabel || here?.label === machineLabel ? 'here' : 'elsewhere';
  });
  const answer = useAnswer(entry, {
    area: 'messages-permission',
    given: 'messages-permission',
    choiceOf: (wish: Wish) => wish,
    decide: (wish) => wish,
    send(wish, { agentId, entryId }) {
      const call = desktop.retryMessagesPermissionCard({ agentId, entryId, tryAgain: wish === 'continue' });
      // The reply only says whether a computer had to be woken.
      return outcomeOfCall(
        call.then(() => ({ accepted: true })),
        wish,
      );
    },
  });

  const name = say(text.messages);
  if (status === 'granted' || status === 'skipped' || answer.sent) {
    const isGranted = status === 'granted' || (status !== 'skipped' && answer.sent === 'continue');
    return (
      <PermissionOutcomeCard
        name={name}
        icon={<MessagesAppIcon />}
        status={say(isGranted ? text.permissionGiven : text.skipped)}
      />
    );
  }

  const machine = machineLabel ? visibleLineOf(machineLabel) : say(text.yourMac);
  const card = { icon: <MessagesAppIcon />, title: say(text.title, { name }) };
  const where = <RequestText>{say(text.where, { machine })}</RequestText>;
  if (place !== 'here' || superseded) {
    const notes = {
      here: say(text.askedAgain),
      unknown: say(text.checking),
      elsewhere: say(text.waitingFor, { machine }),
    };
    return (
      <RequestCard
        {...card}
        isWaiting={false}
        actions={place === 'elsewhere' && <Button disabled>{say(text.waiting)}</Button>}
      >
        {where}
        <RequestText>{notes[place]}</RequestText>
      </RequestCard>
    );
  }
  const furtherActions = (isReady: boolean) => (
    <>
      {isReady && (
        <AnswerButton
          answer={answer}
          choice="continue"
          variant="primary"
          onAnswer={() => void answer.answer('continue')}
        >
          {say(text.continue)}
        </AnswerButton>
      )}
      <AnswerButton
        answer={answer}
        choice="skip"
        variant={isReady ? 'ghost' : 'secondary'}
        onAnswer={() => void answer.answer('skip')}
      >
        {say(text.notNow)}
      </AnswerButton>
    </>
  );
  return (
    <LivePermissionCard {...card} toolId={permission.toolId} answer={answer} furtherActions={furtherActions}>
      {where}
    </LivePermissionCard>
  );
}
