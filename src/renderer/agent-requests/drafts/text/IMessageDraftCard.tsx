import { messagesSendTarget } from '../../../../foundation/local-tools/sendTargets.ts';
import { RequestText } from '../../../chat/answers/RequestCard.tsx';
import { visibleLineOf } from '../../../chat/answers/visibleText.ts';
import { WholeText } from '../../../chat/answers/WholeText.tsx';
import { draftModeOf } from '../../../client/entries/draftEntry.ts';
import { useMessagesAccessLoaders } from '../../../client/integrations/useMessagesAccess.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { MessagesAppIcon } from '../../local-tools/MessagesAppIcon.tsx';
import { DraftBodyEditor } from '../DraftBodyEditor.tsx';
import { DraftCard, DraftOutcome } from '../DraftCard.tsx';
import type { DraftCardOf } from '../DraftEntry.tsx';
import { FieldGroup, FieldRow } from '../fields.tsx';
import { text as draftText } from '../messages.ts';
import type { DraftSend } from '../restoreDraftEdits.ts';
import { useDraftBody } from '../useDraftBody.ts';
import { useMacSendFlight } from '../useMacSendFlight.ts';
import { sendErrors, text } from './messages.ts';
import type { MacReadiness } from './readiness.ts';
import { useMacReadiness } from './useMacReadiness.ts';

const errors = new Map(Object.entries(sendErrors));

export function IMessageDraftCard({
  entry,
  posted: { draft, isGroupUnconfirmed },
}: DraftCardOf<'imessage-draft'>) {
  const say = useTranslate();
  const { localToolPermission } = useClient();
  const { flight, newApprovalId } = useMacSendFlight(entry, 'retireLocalToolApproval');
  const { edited, revision } = useDraftBody(entry, flight);
  const { readiness, tryAgain } = useMacReadiness({ isGroupUnconfirmed, isOpen: flight.canAct });
  const isSettled = draftModeOf(entry) === 'settled';
  const body = (isSettled ? undefined : edited.body) ?? draft.body;

  async function prepare(machineId: string): Promise<DraftSend> {
    const approval = { machineId, approvalId: await newApprovalId() };
    await localToolPermission.recordApproval({
      ...approval,
      action: 'send-imessage',
      target: messagesSendTarget({ ...draft, text: body }),
    });
    return { draft: { type: 'imessage-draft', draft: { ...draft, body }, ...approval } };
  }
  // With both, the text goes to the chat, so the chat has to show.
  const handles = [draft.to, draft.chatId].filter(Boolean).join(' · ');
  const fields = (
    <FieldGroup>
      <FieldRow label={say(draftText.to)}>
        {draft.recipientName && (
          <>
            <WholeText form="prose" isInline>
              {draft.recipientName}
            </WholeText>{' '}
          </>
        )}
        <span className={draft.recipientName ? 'tamb-draft__aside' : undefined}>
          <WholeText isInline>{handles}</WholeText>
        </span>
      </FieldRow>
    </FieldGroup>
  );
  const name = say(text.messages);
  const connector = { name, interrupted: text.interrupted, errors };
  if (isSettled)
    return <DraftOutcome {...{ entry, connector, fields, body }} detail={draft.recipientName || handles} />;
  return (
    <DraftCard
      {...{ entry, flight, connector, fields }}
      icon={<MessagesAppIcon />}
      title={name}
      notes={<ReadinessNote readiness={readiness} onTryAgain={tryAgain} />}
      prepareSend={
        readiness.kind === 'ready' && body.trim() !== '' ? () => prepare(readiness.machine.machineId) : null
      }
    >
      <DraftBodyEditor
        body={body}
        isEditable={flight.canAct}
        revision={revision}
        onEdit={edited.recordBody}
      />
    </DraftCard>
  );
}

function ReadinessNote({ readiness, onTryAgain }: { readiness: MacReadiness; onTryAgain?: () => void }) {
  const say = useTranslate();
  const { openHelper } = useMessagesAccessLoaders();
  if (readiness.kind === 'ready')
    return (
      <RequestText>
        {say(text.sentFrom, { machineLabel: visibleLineOf(readiness.machine.label) })}
      </RequestText>
    );
  const { kind } = readiness;
  const note = kind === 'checking' || kind === 'read-failed' ? null : text[kind];
  const isASetting = kind === 'messages-off' || kind === 'send-off' || kind === 'automation-missing';
  if (!note && !onTryAgain) return null;
  return (
    <div className="tamb-draft__line" role="status">
      {note && <RequestText>{say(note)}</RequestText>}
      {isASetting && openHelper && (
        <Button size="sm" onClick={openHelper}>
          {say(text.openSettings)}
        </Button>
      )}
      {!isASetting && onTryAgain && (
        <Button size="sm" onClick={onTryAgain}>
          {say(text.tryAgain)}
        </Button>
      )}
    </div>
  );
}
