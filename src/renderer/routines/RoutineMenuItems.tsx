import { use } from 'react';
import type { Routine } from '../../contracts/coordinator/routine.ts';
import { ShellActionsContext } from '../client/shellActions.ts';
import { useClient } from '../client/useClient.tsx';
import { KitMenu } from '../platform/app-kit/floating/KitMenu.tsx';
import { writeClipboard } from '../platform/clipboard/writeClipboard.ts';
import { reportOutcome } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export interface RoutineMenuItemsProps {
  agentId: string;
  routine: Routine;
  isRunning: boolean;
  onRun(): void;
}

export function RoutineMenuItems({ agentId, routine, isRunning, onRun }: RoutineMenuItemsProps) {
  const say = useTranslate();
  const shell = use(ShellActionsContext);
  const { automations, agentTasks, alert } = useClient();
  const { id: automationId, name } = routine;
  const { canEdit = true, canDelete = true } = routine.viewerCapabilities ?? {};
  const edit = () => {
    // The prompt goes into the composer of the main chat.
    agentTasks.closeThread(agentId);
    shell?.seedPrompt(agentId, say(text.editPrompt, { 0: name }));
  };
  const confirmDelete = () =>
    void alert.alert({
      kind: 'confirm',
      destructive: true,
      title: say(text.deleteTitle, { name }),
      description: say(text.deleteDetail),
      confirmLabel: say(text.delete),
      pendingLabel: say(text.deleting),
      cancelLabel: say(text.cancel),
      perform: () => automations.remove({ agentId, automationId }).catch(() => say(text.deleteFailed)),
    });
  return (
    <>
      {canEdit && (
        <>
          <KitMenu.Item leading={<Icon name="play" />} disabled={isRunning} onSelect={onRun}>
            {say(text.runNow)}
          </KitMenu.Item>
          <KitMenu.Item leading={<Icon name="pencil" />} onSelect={edit}>
            {say(text.edit)}
          </KitMenu.Item>
        </>
      )}
      <KitMenu.Item
        leading={<Icon name="copy" />}
        onSelect={() => reportOutcome('automations', writeClipboard(automationId))}
      >
        {say(text.copyId)}
      </KitMenu.Item>
      {canDelete && (
        <KitMenu.Item leading={<Icon name="trash" />} onSelect={confirmDelete}>
          {say(text.delete)}
        </KitMenu.Item>
      )}
    </>
  );
}
