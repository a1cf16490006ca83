import { createContext, type ReactNode } from 'react';
import type { SlackConnectStep } from '../../client/slack-app/step.ts';
import { slackStepOffersActions } from '../../client/slack-app/stepRules.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useRequiredContext } from '../../platform/ui-kit/state/requiredContext.ts';
import { AppHelpLink, AppNote, AppProblem } from '../workspace-app/notes.tsx';
import { StepAction } from '../workspace-app/StepAction.tsx';
import { WorkspaceAppFace } from '../workspace-app/WorkspaceAppDialog.tsx';
import { Message } from '../../platform/messages/Message.tsx';
import { previousAppText } from './previousAppText.ts';
import { text } from './messages.ts';
import type { SlackDialogModel } from './slackDialogModel.ts';
import { connectionCopyInputsOf, slackAudienceCopy, slackConnectionCopy } from './stepTexts.ts';

interface StepPlace {
  model: SlackDialogModel;
  step: SlackConnectStep;
  /** The dialog brings the Bot to Slack, rather than look after an app that is there. */
  isAddFlow: boolean;
  close(): void;
}

export const StepPlaceContext = createContext<StepPlace | null>(null);
export const useStepPlace = () => useRequiredContext(StepPlaceContext, 'A step', 'SlackAppDialog');

interface StepFaceProps {
  /** Takes the place of what the connection is good for. */
  subtitle?: ReactNode;
  children?: ReactNode;
  start?: ReactNode;
  actions?: ReactNode;
}

/** One step of the dialog. Whoever may not manage the Bot sees how things stand, and no buttons. */
export function StepFace({ subtitle, children, start, actions }: StepFaceProps) {
  const texts = useTexts();
  const { say } = texts;
  const { model, step, isAddFlow } = useStepPlace();
  const notice = useStore(useClient().slackApp.notices);
  const { agentName, audience, canConnect } = model;
  const isRedirecting = step.kind === 'pending_admin_approval' && step.redirecting === true;
  const isThere = !isAddFlow || step.kind === 'connected' || step.kind === 'unavailable';
  const title = isThere ? text.heading : isRedirecting ? text.redirectHeading : text.addHeading;
  const inputs = connectionCopyInputsOf(step, isAddFlow);
  const copy = inputs
    ? slackConnectionCopy(say, { audience, agentName, isAddFlow, ...inputs })
    : slackAudienceCopy(say, { audience, agentName });
  const offersActions = model.viewerCanInstall && slackStepOffersActions(step, { canConnect, isAddFlow });
  return (
    <WorkspaceAppFace
      title={say(title, { agentName })}
      subtitle={subtitle ?? copy}
      {...(offersActions && { startActions: start, actions })}
    >
      {notice && (
        <AppNote icon="info" role="status">
          {previousAppText(texts, notice, agentName)}
        </AppNote>
      )}
      {children}
    </WorkspaceAppFace>
  );
}

/** Leaves the setup as it is. Where an app is looked after, closing the dialog is enough. */
export function NotNow() {
  const { isAddFlow, close } = useStepPlace();
  return isAddFlow && <StepAction variant="ghost" label={text.notNow} onPress={close} />;
}

export const Problem = ({ children }: { children: ReactNode }) => (
  <AppProblem help={<Message id={text.help} components={{ 0: <AppHelpLink page="slack" /> }} />}>
    {children}
  </AppProblem>
);
