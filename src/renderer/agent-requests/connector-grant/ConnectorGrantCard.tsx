import { useRef } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { ConnectorGrantResolution } from '../../../contracts/coordinator/methods/requests.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { outcomeOfCall } from '../../chat/answers/answerEntry.ts';
import {
  AnswerButton,
  keepFocusInRow,
  RequestCard,
  RequestText,
  RUNNING_ICON,
} from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { useAnswer } from '../../chat/answers/useAnswer.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SplitButton } from '../../platform/ui-kit/buttons/SplitButton.tsx';
import { settledStatusOf } from '../local-tools/actionSummary.ts';
import { text } from './messages.ts';

interface ConnectorGrantCardProps {
  entry: SendMessageEntry;
  requestId: string;
  /** The request's status, which is its resolution once it is answered. */
  status: string;
  serverName: string;
}

const SETTLED = new Map<string, ReturnType<typeof settledStatusOf>>([
  ['allowed', { label: text.allowed, outcome: 'granted' }],
  ['always-this-bot', { label: text.allowedThisBot, outcome: 'granted' }],
  ['always-all-team-bots', { label: text.allowedTeamBots, outcome: 'granted' }],
  ['allow-in-channel', { label: text.allowedInChannel, outcome: 'granted' }],
  ['skipped', { label: text.skipped, outcome: 'refused' }],
]);

export function ConnectorGrantEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const { requestId, status, serverName } = isUnknownRecord(entry.message.ask) ? entry.message.ask : {};
  if (typeof requestId !== 'string' || typeof status !== 'string' || typeof serverName !== 'string')
    return <UnknownMessageRow entry={entry} />;
  return (
    <RequestEntry entry={entry} subject={serverName} isBare={status !== 'pending'}>
      <ConnectorGrantCard {...{ entry, requestId, status, serverName }} />
    </RequestEntry>
  );
}

function ConnectorGrantCard({ entry, requestId, status, serverName }: ConnectorGrantCardProps) {
  const say = useTranslate();
  const card = useRef<HTMLElement>(null);
  const { source, mcp } = useClient();
  const answer = useAnswer(entry, {
    area: 'connector-grant',
    given: 'connector-grant',
    choiceOf: (wish: ConnectorGrantResolution) => wish,
    decide: (wish) => wish,
    async send(resolution, target) {
      const call = source.resolveConnectorGrant({ ...target, requestId, resolution });
      const outcome = await outcomeOfCall(call, resolution);
      // This may be all that the connector was waiting for.
      if (outcome.kind === 'landed' && resolution !== 'skipped') mcp.noteServerCredentialsChanged();
      return outcome;
    },
  });
  const { ref, accepts } = usePressGuard(answer.shown);
  const settled = status === 'pending' ? answer.sent : status;
  if (settled !== undefined) {
    const { label, outcome } = SETTLED.get(settled) ?? settledStatusOf(settled);
    return <SettledLine outcome={outcome} label={say(label)} detail={serverName} />;
  }

  const choose = (resolution: ConnectorGrantResolution) => {
    keepFocusInRow(card.current);
    void answer.answer(resolution);
  };
  const lasting = [
    ...(entry.targeted ? (['allow-in-channel'] as const) : []),
    'always-this-bot',
    'always-all-team-bots',
  ] as const;
  const isAllowing = answer.phase === 'running' && answer.choice !== 'skipped';
  const server = visibleLineOf(serverName);
  const actions = (
    <>
      <SplitButton
        ref={ref}
        variant="primary"
        disabled={!answer.canAnswer}
        leadingIcon={isAllowing ? RUNNING_ICON : undefined}
        menuLabel={say(text.moreAnswers)}
        items={lasting.map((resolution) => ({
          label: say(text[resolution]),
          onSelect: () => accepts() && choose(resolution),
        }))}
        onClick={(event) => accepts(event) && choose('allowed')}
      >
        {say(isAllowing ? text.allowing : text.allow)}
      </SplitButton>
      <AnswerButton answer={answer} choice="skipped" variant="ghost" onAnswer={() => choose('skipped')}>
        {say(text.skip)}
      </AnswerButton>
    </>
  );
  return (
    <RequestCard ref={card} icon="plug" title={say(text.title, { server })} answer={answer} actions={actions}>
      <RequestText>{say(text.body, { server })}</RequestText>
    </RequestCard>
  );
}
