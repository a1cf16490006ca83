import type { ReactNode } from 'react';
import { Message } from '../../platform/messages/Message.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { AppHelpLink, AppProblem } from '../workspace-app/notes.tsx';
import { StepAction } from '../workspace-app/StepAction.tsx';
import { WorkspaceAppFace } from '../workspace-app/WorkspaceAppDialog.tsx';
import { text } from './messages.ts';
import { AccountLine, LeftToDo } from './standingNotes.tsx';
import { useTeamsPlace } from './teamsPlace.ts';

interface StepFaceProps {
  subtitle?: ReactNode;
  children?: ReactNode;
  start?: ReactNode;
  actions?: ReactNode;
  /** An action that is also there for those who only use the Bot. */
  openAction?: ReactNode;
}

/** One step of the dialog. Whoever may not manage the Bot sees how things stand, and can change nothing. */
export function StepFace({ subtitle, children, start, actions, openAction }: StepFaceProps) {
  const say = useTranslate();
  const { agentName, canManage } = useTeamsPlace();
  const offered = canManage && actions;
  return (
    <WorkspaceAppFace
      title={say(text.heading, { agentName })}
      subtitle={subtitle}
      startActions={canManage && start}
      actions={
        (openAction || offered) && (
          <>
            {openAction}
            {offered}
          </>
        )
      }
    >
      {canManage && <LeftToDo />}
      {children}
      {canManage && <AccountLine />}
    </WorkspaceAppFace>
  );
}

export const NotNow = () => <StepAction variant="ghost" label={text.later} onPress={useTeamsPlace().close} />;

export const Problem = ({ advice, children }: { advice?: ReactNode; children: ReactNode }) => (
  <AppProblem
    advice={advice}
    help={<Message id={text.help} components={{ 0: <AppHelpLink page="microsoft-teams" /> }} />}
  >
    {children}
  </AppProblem>
);
