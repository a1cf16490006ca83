import { useId } from 'react';
import { useAction } from '../../client/actions/useAction.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { SettingsField } from '../../platform/app-kit/info-pane/SettingsField.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function NotifyOnUpdatesToggle({ agent, description }: { agent: AgentRow; description?: string }) {
  const say = useTranslate();
  const labelId = useId();
  const { dispatch, isPending, failure } = useAction(useClient().roster.setAgentNotifyOnUpdates);
  return (
    <SettingsField
      layout="card"
      label={say(text.notifications)}
      labelId={labelId}
      description={failure ? <span role="alert">{say(text.notSaved)}</span> : description}
    >
      <KitSwitch
        size="md"
        labelledBy={labelId}
        isChecked={agent.notifyOnUpdatesEnabled === true}
        // Held rather than disabled, which would take the focus away.
        heldReason={isPending ? say(text.saving) : undefined}
        onToggle={(isOn) => dispatch(agent.id, isOn)}
      />
    </SettingsField>
  );
}
