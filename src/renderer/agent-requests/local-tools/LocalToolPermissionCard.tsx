import { type ReactNode, useRef } from 'react';
import type { LocalToolResolution } from '../../../contracts/coordinator/methods/requests.ts';
import { type LocalToolAction, localToolActionStanding } from '../../../foundation/local-tools/actions.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import {
  AnswerButton,
  keepFocusInRow,
  RequestCard,
  RequestText,
  RUNNING_ICON,
} from '../../chat/answers/RequestCard.tsx';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { isTargetPlainPath, type LocalToolPermissionAsk } from '../../client/entries/localToolAsk.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { SplitButton } from '../../platform/ui-kit/buttons/SplitButton.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { AskTarget } from './AskTarget.tsx';
import { localToolActionSummary } from './actionSummary.ts';
import { useEscapeDenies } from './escapeDenies.ts';
import { text, titles } from './messages.ts';
import { grantRecipientOf, isForbiddenByTeam } from './resolveAsk.ts';
import type { LocalToolAnswer } from './useLocalToolAnswer.ts';

const ICONS: Record<LocalToolAction, IconName> = {
  'run-command': 'terminal',
  'send-input': 'terminal',
  'read-file': 'file-text',
  'read-ai-tool-setup': 'file-code',
  'list-directory': 'folder',
  'write-file': 'pencil-square',
  'read-messages': 'chat-bubble',
  'send-imessage': 'chat-bubble',
  'use-app': 'window-pointer-arrow',
  'run-phone-tool': 'device-mobile',
  'send-mail': 'mail',
};

export interface LocalToolPermissionCardProps {
  entryId: string;
  ask: LocalToolPermissionAsk;
  answer: LocalToolAnswer;
}

/** An ask that waits. */
export function LocalToolPermissionCard({ entryId, ask, answer }: LocalToolPermissionCardProps) {
  const say = useTranslate();
  const card = useRef<HTMLElement>(null);
  const { machines } = useClient();
  const machine = useStoreSelector(machines.snapshots, (read) =>
    shownValue(read)?.machines.find(({ machineId }) => machineId === ask.machineId),
  );
  const areMachinesLoading = useStoreSelector(
    machines.snapshots,
    (read) => read.status === 'loading' && shownValue(read) === undefined,
  );
  const isNamed = useStoreSelector(machines.ownId.snapshots, (read) => shownValue(read) === ask.machineId);
  const choose = (resolution: LocalToolResolution) => void answer.answer(resolution);
  const refuse = (resolution: 'deny' | 'never') => {
    keepFocusInRow(card.current);
    choose(resolution);
  };
  useEscapeDenies(card, entryId, answer.canAnswer ? () => refuse('deny') : null);

  const refusal = usePressGuard(answer.shown);
  const { action } = ask;
  const isGlobal = localToolActionStanding(action) === 'global';
  const isHere = !ask.machineId || isNamed;
  const offersAlways = isGlobal ? !isForbiddenByTeam(ask) : isHere && grantRecipientOf(ask) !== null;
  const isDenying = answer.phase === 'running' && (answer.choice === 'deny' || answer.choice === 'never');
  const summary = localToolActionSummary(say, ask);
  const machineLabel = machine?.label ?? ask.machineLabel;

  const actions = (
    <>
      {action !== 'send-mail' && (
        <AnswerButton
          answer={answer}
          choice="allow-once"
          variant="primary"
          runningLabel={say(text.allowing)}
          onAnswer={() => choose('allow-once')}
        >
          {say(text.allowOnce)}
        </AnswerButton>
      )}
      {offersAlways && (
        <AnswerButton
          answer={answer}
          choice="always"
          runningLabel={say(text.allowing)}
          onAnswer={() => choose('always')}
        >
          {say(text.alwaysAllow)}
        </AnswerButton>
      )}
      <SplitButton
        ref={refusal.ref}
        variant={action === 'send-mail' ? 'secondary' : 'ghost'}
        disabled={!answer.canAnswer}
        leadingIcon={isDenying ? RUNNING_ICON : undefined}
        menuLabel={say(text.moreRefusals)}
        items={
          isGlobal
            ? [
                {
                  label: say(text.neverAllow),
                  description: say(text.neverCovers),
                  onSelect: () => refusal.accepts() && refuse('never'),
                },
              ]
            : []
        }
        onClick={(event) => refusal.accepts(event) && refuse('deny')}
      >
        {say(isDenying ? text.denying : text.deny)}
      </SplitButton>
    </>
  );
  return (
    <RequestCard
      ref={card}
      icon={ICONS[action]}
      title={say(titles[action])}
      answer={answer}
      actions={actions}
    >
      {summary && (
        <RequestText>
          <bdi>{summary}</bdi>
        </RequestText>
      )}
      {!isTargetPlainPath(ask) && <AskTarget ask={ask} />}
      {(machineLabel || !isHere) && (
        <LocalToolPermissionLoadingRow isLoading={!machineLabel && areMachinesLoading}>
          {machineLabel
            ? say(text.onMachine, { machine: visibleLineOf(machineLabel) })
            : say(text.onOtherMachine)}
        </LocalToolPermissionLoadingRow>
      )}
      {(isGlobal || isForbiddenByTeam(ask)) && (
        <RequestText>{say(offersAlways ? text.alwaysCovers : text.alwaysForbidden)}</RequestText>
      )}
      {offersAlways && action === 'send-imessage' && (
        <RequestText>{say(text.alwaysCoversRecipient)}</RequestText>
      )}
      {action === 'send-mail' && <RequestText>{say(text.mailFromDraft)}</RequestText>}
    </RequestCard>
  );
}

/** Until it is known which computer is meant, the row says so: "another" may prove to be this one. */
function LocalToolPermissionLoadingRow({ isLoading, children }: { isLoading: boolean; children: ReactNode }) {
  const say = useTranslate();
  return <RequestText>{isLoading ? say(text.findingMachine) : children}</RequestText>;
}
