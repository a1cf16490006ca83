import { use } from 'react';
import { RequestText } from '../../../chat/answers/RequestCard.tsx';
import { useDraftEmailEdits } from '../../../chat/answers/useDraftEmailEdits.ts';
import { visibleLineOf } from '../../../chat/answers/visibleText.ts';
import { useTranscriptInteractions } from '../../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import type { DraftEmailEdits } from '../../../client/answers/answerKinds.ts';
import { draftModeOf } from '../../../client/entries/draftEntry.ts';
import { useFeatureGate, useLogGateExposure } from '../../../client/experiments/featureGates.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { DraftBodyEditor } from '../DraftBodyEditor.tsx';
import { DraftCard, DraftOutcome } from '../DraftCard.tsx';
import type { DraftCardOf } from '../DraftEntry.tsx';
import { DraftingModeControl } from '../DraftingModeControl.tsx';
import { text as draftText } from '../messages.ts';
import type { DraftSend } from '../restoreDraftEdits.ts';
import { useDraftRevisionHighlight } from '../revision/useDraftRevisionHighlight.ts';
import { useDraftAlwaysAllow } from '../useDraftAlwaysAllow.tsx';
import { useMacSendFlight } from '../useMacSendFlight.ts';
import { Attachments } from './Attachments.tsx';
import { EmailFields } from './EmailFields.tsx';
import { addressOf, editedEmail, SIGNATURE_REMOVE_GATE } from './editedEmail.ts';
import { MAC_MAIL_OUTCOMES } from './macMail.ts';
import { text } from './messages.ts';
import { SignatureView } from './SignatureView.tsx';
import { useMacMailNote } from './useMacMailNote.ts';

export function EmailDraftCard({ entry, posted }: DraftCardOf<'email-draft'>) {
  const say = useTranslate();
  const { desktop } = useClient();
  const { agentId } = useTranscriptInteractions();
  const openMarketplace = use(ShellActionsContext)?.openCustomize;
  const signatureRemovable = useFeatureGate(SIGNATURE_REMOVE_GATE);
  const logExposure = useLogGateExposure();
  const edits = useDraftEmailEdits({ agentId, entryId: entry.id });
  const { flight, newApprovalId } = useMacSendFlight(entry, 'retireMacMailSendApproval');
  const revision = useDraftRevisionHighlight(entry, {
    isEditable: flight.canAct && edits.value.body === undefined,
  });
  const { macMail, attachments = [] } = posted.route;
  const isSettled = draftModeOf(entry) === 'settled';
  const mac = useMacMailNote(isSettled ? undefined : macMail?.machineId);

  // Once it is settled, the entry says what went out.
  const email = editedEmail(posted, isSettled ? {} : edits.value, { signatureRemovable });
  const { draft, signatureHtml, send } = email;
  const connector = { name: say(text.mail), interrupted: text.interrupted, errors: MAC_MAIL_OUTCOMES };
  const edit = (change: DraftEmailEdits) => edits.record((current) => ({ ...current, ...change }));
  // What is sent by Mail on a Mac is approved one by one.
  const recipients = !macMail && [...draft.to, ...draft.cc].map(addressOf).join(', ');
  const rule = recipients ? say(draftText.emailRule, { recipients }) : null;
  // While an address is half typed, the choice stays in place but can't be made.
  const alwaysAllow = useDraftAlwaysAllow(entry, rule, flight.canAct && send !== null);
  const fields = <EmailFields posted={posted} email={email} onEdit={flight.canAct ? edit : undefined} />;
  if (isSettled)
    return (
      <DraftOutcome
        {...{ entry, connector, fields }}
        detail={draft.subject || email.fields.to}
        body={draft.body}
      />
    );

  async function prepare(request: DraftSend): Promise<DraftSend> {
    if (posted.route.signatureHtml) logExposure(SIGNATURE_REMOVE_GATE);
    if (!macMail) return request;
    const approval = { machineId: macMail.machineId, approvalId: await newApprovalId() };
    await desktop.recordMacMailSendApproval({ ...approval, input: draft });
    return { ...request, macMail: approval };
  }
  const notes = mac?.note && (
    <div className="tamb-draft__line">
      <RequestText>
        {say(mac.note, {
          mac: macMail?.machineLabel ? visibleLineOf(macMail.machineLabel) : say(text.yourMac),
        })}
      </RequestText>
      {mac.offersSetup && openMarketplace && (
        <Button variant="ghost" size="sm" onClick={() => openMarketplace({ kind: 'mac-app', app: 'mail' })}>
          {say(text.setUp)}
        </Button>
      )}
    </div>
  );
  return (
    <DraftCard
      {...{ entry, flight, connector, fields, notes, alwaysAllow }}
      icon={<Icon name="mail" aria-hidden />}
      title={connector.name}
      control={<DraftingModeControl agentId={agentId} />}
      prepareSend={send && mac?.canSend !== false ? () => prepare(send) : null}
    >
      <DraftBodyEditor
        body={draft.body}
        isEditable={flight.canAct}
        revision={revision}
        onEdit={(body) => edit({ body })}
      />
      {signatureHtml && (
        <SignatureView
          html={signatureHtml}
          onRemove={
            signatureRemovable && flight.canAct
              ? () => edit({ removedSignatureHtml: signatureHtml })
              : undefined
          }
        />
      )}
      <Attachments attachments={attachments} isChecked={flight.canAct} />
    </DraftCard>
  );
}
