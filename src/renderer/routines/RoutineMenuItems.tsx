import type { ReactNode } from 'react';
import type { Routine } from '../../contracts/coordinator/routine.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { useClient } from '../client/useClient.tsx';
import { KitMenu } from '../platform/app-kit/floating/KitMenu.tsx';
import { writeClipboard } from '../platform/clipboard/writeClipboard.ts';
import { captureError, reportOutcome } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export interface RoutineMenuItemsProps {
  agentId: string;
  routine: Routine;
  isRunning: boolean;
  onRun(): void;
  onSeedPrompt(prompt: string): void;
  children?: ReactNode;
}

export function CopyRoutineIdItem({ automationId }: { automationId: string }) {
  const say = useTranslate();
  return (
    <KitMenu.Item
      leading={<Icon name="copy" />}
      onSelect={() => reportOutcome('automations', writeClipboard(automationId))}
    >
      {say(text.copyId)}
    </KitMenu.Item>
  );
}

function EditRoutineItem({ name, onSeedPrompt }: { name: string; onSeedPrompt(prompt: string): void }) {
  const say = useTranslate();
  return (
    <KitMenu.Item
      leading={<Icon name="pencil" />}
      onSelect={() => onSeedPrompt(say(text.editPrompt, { 0: name }))}
    >
      {say(text.edit)}
    </KitMenu.Item>
  );
}

const routineDeleteConfirm = (say: Texts['say'], name: string, remove: () => Promise<void>) => ({
  kind: 'confirm' as const,
  destructive: true,
  title: say(text.deleteTitle, { name }),
  description: say(text.deleteDetail),
  confirmLabel: say(text.delete),
  pendingLabel: say(text.deleting),
  cancelLabel: say(text.cancel),
  perform: () =>
    remove().catch((error: unknown) => {
      captureError(error, { area: 'automations', level: 'warning' });
      return say(text.deleteFailed);
    }),
});

export function RoutineMenuItems(props: RoutineMenuItemsProps) {
  const { agentId, routine, isRunning, onRun, onSeedPrompt, children } = props;
  const say = useTranslate();
  const { automations, alert } = useClient();
  const { id: automationId, name } = routine;
  const { canEdit = true, canDelete = true } = routine.viewerCapabilities ?? {};
  const confirmDelete = () =>
    void alert.alert(routineDeleteConfirm(say, name, () => automations.remove({ agentId, automationId })));
  return (
    <>
      {canEdit && (
        <>
          <KitMenu.Item leading={<Icon name="play" />} disabled={isRunning} onSelect={onRun}>
            {say(text.runNow)}
          </KitMenu.Item>
          <EditRoutineItem {...{ name, onSeedPrompt }} />
        </>
      )}
      {children}
      <CopyRoutineIdItem automationId={automationId} />
      {canDelete && (
        <KitMenu.Item leading={<Icon name="trash" />} onSelect={confirmDelete}>
          {say(text.delete)}
        </KitMenu.Item>
      )}
    </>
  );
}
