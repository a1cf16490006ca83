import { useEffect } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { type MacMailNote, macMailNoteOf } from './macMail.ts';

/** Null, and nothing is read, without a Mac that sends. */
export function useMacMailNote(machineId: string | undefined): MacMailNote | null {
  const { machines, messagesAccess } = useClient();
  const roster = useStore(machines.snapshots);
  const isEnabled = shownValue(useStore(messagesAccess.macMailSendEnabled.snapshots));
  const permissions = shownValue(useStore(messagesAccess.permissions.snapshots));
  const isWanted = machineId !== undefined && messagesAccess.canGrantHere;
  useEffect(() => {
    if (!isWanted) return;
    for (const read of [machines, messagesAccess.macMailSendEnabled, messagesAccess.permissions])
      void read.load();
  }, [isWanted, machines, messagesAccess]);
  if (machineId === undefined) return null;

  const here = isWanted
    ? shownValue(roster)?.machines.find((machine) => machine.isCurrent && machine.machineId === machineId)
    : undefined;
  const machine = here ?? (isWanted && roster.status === 'loading' ? 'checking' : 'other-mac');
  return macMailNoteOf({ machine, isEnabled, needsSetup: permissions?.automation !== 'granted' });
}
