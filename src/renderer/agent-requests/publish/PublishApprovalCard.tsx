import { useEffect } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { AnswerButton, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import { useAnswer } from '../../chat/answers/useAnswer.ts';
import { answerHandleOf } from '../../chat/answers/useLocalAnswer.ts';
import { WholeText } from '../../chat/answers/WholeText.tsx';
import { useAskAgent } from '../../chat/cards/actions/useAskAgent.ts';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useRosterBot } from '../../chat/entry-views/pieces/useRosterBot.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { askInOneWindow } from './askInOneWindow.ts';
import { text } from './messages.ts';
import { useReplyBelow } from './useReplyBelow.ts';

/** For the Bot, so never translated. */
const PROMPTS = {
  publish: 'publish approved: publish this Bot to my team.',
  cancel: 'publish declined: keep this Bot private.',
};

type Wish = keyof typeof PROMPTS;

export function PublishApprovalEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const isOwner = useTranscriptInteractions().viewer?.viewerIsOwner !== false;
  const isOn = useExposedGate('orvo_bot_publish_confirm_card', { isExposed: isOwner });
  const { secrets } = isUnknownRecord(entry.message.request) ? entry.message.request : {};
  const listed: unknown[] = Array.isArray(secrets) ? secrets : [];
  return (
    <RequestEntry entry={entry} variant="question">
      <PublishCard
        entry={entry}
        secretNames={listed.map((secret) => String(isUnknownRecord(secret) ? secret.name : secret))}
        access={!isOn ? 'off' : isOwner ? undefined : 'not_owner'}
      />
    </RequestEntry>
  );
}

interface PublishCardProps {
  entry: SendMessageEntry;
  secretNames: readonly string[];
  /** Why it can't be confirmed here. */
  access?: 'not_owner' | 'off';
}

function PublishCard({ entry, secretNames, access }: PublishCardProps) {
  const say = useTranslate();
  const { clock, localAnswers } = useClient();
  const { agentId } = useTranscriptInteractions();
  const askAgent = useAskAgent();
  const author = useRosterBot(entry.author?.id) ?? entry.author;
  const reply = useReplyBelow(entry.id);
  const answer = useAnswer(entry, {
    area: 'publish-approval',
    given: 'publish-answer',
    choiceOf: (wish: Wish) => wish,
    decide: (wish) => wish,
    async send(wish) {
      if (!askAgent) return { kind: 'skipped' };
      // In a group chat, another member might take itself for "this Bot".
      const addressee = author?.name ? `@${author.name} ` : '';
      const ask = () => askAgent(addressee + PROMPTS[wish], say(text[wish]));
      const outcome = await askInOneWindow(`${agentId}:${entry.id}`, clock, ask);
      if (!outcome) return { kind: 'refused', text: say(text.answeredElsewhere), isStale: true };
      return outcome.kind === 'landed' ? { kind: 'landed', sent: wish } : outcome;
    },
  });
  // An undelivered prompt can be deleted, which takes the answer back.
  useEffect(() => {
    if (reply === 'none') answerHandleOf(localAnswers, 'publish-answer', agentId, entry.id).clear();
  }, [reply, localAnswers, agentId, entry.id]);

  // The card's own prompt appears below it from the moment it is on its way.
  const isRunning = answer.phase === 'running';
  if (reply === 'undelivered' && !isRunning)
    return <SettledLine outcome="waiting" label={say(text.undelivered)} detail={say(text.subject)} />;
  if (answer.sent === 'publish') return <SettledLine outcome="granted" label={say(text.confirmed)} />;
  if (answer.sent === 'cancel') return <SettledLine outcome="refused" label={say(text.declined)} />;
  if (reply === 'delivered' && !isRunning)
    return <SettledLine outcome="closed" label={say(text.answeredBelow)} detail={say(text.subject)} />;
  const actions = (
    <>
      <AnswerButton
        answer={answer}
        choice="publish"
        variant="primary"
        runningLabel={say(text.publishing)}
        onAnswer={() => void answer.answer('publish')}
      >
        {say(text.publish)}
      </AnswerButton>
      <AnswerButton
        answer={answer}
        choice="cancel"
        variant="ghost"
        onAnswer={() => void answer.answer('cancel')}
      >
        {say(text.cancel)}
      </AnswerButton>
    </>
  );
  return (
    <RequestCard
      icon="people"
      title={say(text.title)}
      {...(access ? { isWaiting: false } : { answer, actions })}
    >
      <RequestText>
        {say(text.body)} {secretNames.length > 0 && say(text.secrets)}
      </RequestText>
      {secretNames.length > 0 && <WholeText>{secretNames.join(', ')}</WholeText>}
      {access && <RequestText>{say(text[access])}</RequestText>}
    </RequestCard>
  );
}
