import { useEffect } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useHelperGrantStates } from '../../../computer/permissions/helperGrants.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { type MacMailNote, macMailNoteOf } from './macMail.ts';

/** Null, and nothing is read, without a Mac that sends. */
export function useMacMailNote(machineId: string | undefined): MacMailNote | null {
  const { machines, messagesAccess } = useClient();
  const roster = useStore(machines.snapshots);
  const isEnabled = shownValue(useStore(messagesAccess.macMailSendEnabled.snapshots));
  const isWanted = machineId !== undefined && messagesAccess.canGrantHere;
  const grants = useHelperGrantStates({ isOff: !isWanted });
  useEffect(() => {
    if (!isWanted) return;
    for (const read of [machines, messagesAccess.macMailSendEnabled]) void read.load();
  }, [isWanted, machines, messagesAccess]);
  if (machineId === undefined) return null;

  const here = isWanted
    ? shownValue(roster)?.machines.find((machine) => machine.isCurrent && machine.machineId === machineId)
    : undefined;
  const machine = here ?? (isWanted && roster.status === 'loading' ? 'checking' : 'other-mac');
  return macMailNoteOf({ machine, isEnabled, grants });
}
