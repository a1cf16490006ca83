import type { AgentRow } from '../../client/roster/agentRow.ts';
import { TeamBotContextDialog } from './TeamBotContextDialog.tsx';

interface ContextDialogProps {
  agent: AgentRow;
  onClose(): void;
}

export const SkillsDialog = (props: ContextDialogProps) => (
  <TeamBotContextDialog {...props} surface="skills" />
);
export const FilesDialog = (props: ContextDialogProps) => <TeamBotContextDialog {...props} surface="files" />;
