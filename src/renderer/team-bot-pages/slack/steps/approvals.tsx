import { useClient } from '../../../client/useClient.tsx';
import type { SlackStepOf } from '../../../client/slack-app/step.ts';
import { Message } from '../../../platform/messages/Message.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { AppHelpLink, AppNote, AppRequestFiledNote } from '../../workspace-app/notes.tsx';
import { StepAction } from '../../workspace-app/StepAction.tsx';
import { text } from '../messages.ts';
import { Problem, StepFace, useStepPlace } from '../StepFace.tsx';

const ApprovalTip = () => (
  <AppNote icon="info">
    <Message id={text.canClose} components={{ 0: <AppHelpLink page="slack-approval" /> }} />
  </AppNote>
);

function RequestNotes({ isFiled, filedAtMs }: { isFiled: boolean; filedAtMs: number | null }) {
  const say = useTranslate();
  if (!isFiled)
    return (
      <AppNote icon="warning" tone="yellow" role="status">
        {say(text.requestUnsent)}
      </AppNote>
    );
  return (
    <>
      {filedAtMs !== null && <AppRequestFiledNote filedAtMs={filedAtMs} />}
      <ApprovalTip />
    </>
  );
}

/** The user asks the admin themselves, on Slack's own page. */
const AskAdmin = () => (
  <StepAction
    variant="primary"
    label={text.askAdmin}
    isOutside
    onPress={useClient().slackApp.openRequestForm}
  />
);

export function PendingAdminApproval({ step }: { step: SlackStepOf<'pending_admin_approval'> }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  const { agentName } = useStepPlace().model;
  const state = useStore(slackApp.installState);
  const place = step.workspaces.find(({ slackTeamId }) => slackTeamId === step.slackTeamId);
  const workspaceName = place?.slackTeamName ?? state?.workspaceName;
  const canAsk = !step.approvalRequestFiled && step.authorizeUrl !== null;
  const check = <StepAction label={text.checkNow} onPress={() => slackApp.checkApproval('user')} />;
  return (
    <StepFace
      subtitle={
        workspaceName
          ? say(text.needsAdminOf, { agentName, workspaceName })
          : say(text.needsAdmin, { agentName })
      }
      start={canAsk && check}
      actions={canAsk ? <AskAdmin /> : check}
    >
      <RequestNotes isFiled={step.approvalRequestFiled} filedAtMs={step.approvalRequestFiledAtMs} />
    </StepFace>
  );
}

export function PendingReinstallApproval({ step }: { step: SlackStepOf<'pending_reinstall_approval'> }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  const canAsk = !step.approvalRequestFiled && step.authorizeUrl !== null;
  return (
    <StepFace
      subtitle={say(text.needsAdminAgain, { agentName: useStepPlace().model.agentName })}
      actions={canAsk ? <AskAdmin /> : <StepAction label={text.checkNow} onPress={slackApp.retry} />}
    >
      <RequestNotes isFiled={step.approvalRequestFiled} filedAtMs={null} />
    </StepFace>
  );
}

export function MivrenApprovalRequired() {
  const say = useTranslate();
  const { slackApp } = useClient();
  return (
    <StepFace
      start={<StepAction variant="ghost" label={text.cancel} onPress={slackApp.cancelConnect} />}
      actions={
        <StepAction variant="primary" label={text.connectAgain} isOutside onPress={slackApp.reconnect} />
      }
    >
      <Problem>{say(text.mivrenApproval)}</Problem>
      <ApprovalTip />
    </StepFace>
  );
}
