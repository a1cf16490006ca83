import type { SlackWorkspace } from '../../../contracts/host/slackApp.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Radio, RadioGroup } from '../../platform/ui-kit/choices/Radio.tsx';
import { text } from './messages.ts';
import './slackApp.css';

export function useWorkspaceName(workspace: SlackWorkspace | undefined): string {
  const say = useTranslate();
  return workspace?.slackTeamName ?? say(text.someWorkspace);
}

interface WorkspaceChoiceProps {
  workspaces: readonly SlackWorkspace[];
  chosenId: string | null;
  onChoose(slackTeamId: string): void;
}

export function WorkspaceChoice({ workspaces, chosenId, onChoose }: WorkspaceChoiceProps) {
  const say = useTranslate();
  return (
    <RadioGroup
      aria-label={say(text.workspace)}
      value={chosenId}
      onValueChange={(value) => onChoose(value as string)}
      className="tamb-slack-workspaces"
    >
      {workspaces.map(({ slackTeamId, slackTeamName }) => (
        <label key={slackTeamId} data-checked={slackTeamId === chosenId || undefined}>
          <Radio value={slackTeamId} />
          <KitText as="span" weight="medium" dir="auto">
            {slackTeamName ?? say(text.someWorkspace)}
          </KitText>
        </label>
      ))}
    </RadioGroup>
  );
}
