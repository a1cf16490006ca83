import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useAlert } from '../../../client/notices/useAlert.ts';
import { useClient } from '../../../client/useClient.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { text as shared } from '../messages.ts';
import type { MachineEntry } from './arrangeMachines.ts';
import { useExecutionPermission } from './ExecutionPermission.tsx';
import { text } from './messages.ts';
import { RenamableName } from './RenamableName.tsx';

function useMachineRemoval({ machine: { machineId }, name }: MachineEntry) {
  const say = useTranslate();
  const { machines, accountScope } = useClient();
  const alert = useAlert();
  const { dispatch, isPending, failure } = useAction(machines.remove);
  const refusal = failure instanceof ClientError ? failure.failure.tambMachineRemovalRefusal : undefined;
  return {
    isPending,
    failure: failure !== null && say(text[refusal ?? 'notRemoved']),
    async confirm() {
      const account = accountScope();
      const isConfirmed = await alert.raise({
        kind: 'confirm',
        title: say(text.removeTitle, { name }),
        description: say(text.removeDetail),
        confirmLabel: say(text.remove),
        cancelLabel: say(shared.cancel),
        destructive: true,
      });
      if (isConfirmed && !account.aborted) dispatch({ machineId });
    },
  };
}

/** One computer or phone of a list. */
export function MachineRow({ entry }: { entry: MachineEntry }) {
  const { machine, name, activity } = entry;
  const say = useTranslate();
  const permission = useExecutionPermission(machine, say(text.executionOn, { name }));
  const removal = useMachineRemoval(entry);
  return (
    <SettingLine
      label={<RenamableName entry={entry} hint={activity} renameLabel={say(text.rename, { name })} />}
      failure={removal.failure || permission.failure}
    >
      {permission.control}
      {!machine.isCurrent && (
        <IconButton
          icon="trash"
          variant="ghost"
          aria-label={say(text.removeNamed, { name })}
          isPending={removal.isPending}
          onClick={() => void removal.confirm()}
        />
      )}
    </SettingLine>
  );
}
