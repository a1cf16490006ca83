import { useId, useState } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useTeamBotAutomations } from '../../client/activity/useTeamBotAutomations.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export function BotSettings({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const headingId = useId();
  const { entry, state } = useTeamBotAutomations(agent.visibility === 'team' ? agent.id : null);
  const [isPending, setPending] = useState(false);
  const policy = shownValue(state)?.policy;
  if (!entry || !policy) return null;

  const change = async (allow: boolean) => {
    setPending(true);
    try {
      const answer = await entry.setCollaboratorCreation(allow);
      if (answer.kind !== 'updated')
        showToast({
          kind: 'error',
          text: say(answer.reason === 'not-manageable' ? text.notManageable : text.saveFailed),
        });
    } catch (error) {
      captureError(error, { area: 'team-bot-automations' });
      showToast({ kind: 'error', text: say(text.saveFailed) });
    } finally {
      setPending(false);
    }
  };
  const canChangePolicy = policy.viewerAllowedActions.includes('change_policy');
  return (
    <InfoPaneSection heading={say(text.settings)} headingId={headingId}>
      <InfoPaneCardList labelledBy={headingId}>
        <InfoPaneRow
          lead={<Icon name="clock" />}
          title={say(text.collaboratorRoutines)}
          meta={say(policy.allowCollaboratorCreation ? text.collaboratorsCreate : text.managersCreate)}
          wrap="meta"
          toggle={
            <KitSwitch
              label={say(text.collaboratorRoutines)}
              isChecked={policy.allowCollaboratorCreation}
              isDisabled={isPending}
              heldReason={canChangePolicy ? undefined : say(text.notManageable)}
              onToggle={(allow) => void change(allow)}
            />
          }
        />
      </InfoPaneCardList>
    </InfoPaneSection>
  );
}
