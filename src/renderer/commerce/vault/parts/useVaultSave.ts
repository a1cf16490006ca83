import { useState } from 'react';
import { type SaveRunner, useSingleFlightSave } from '../../../client/actions/useSingleFlightSave.ts';
import { useClient } from '../../../client/useClient.tsx';

/** Saves only into the vault of the account under which the form was opened. */
export function useVaultSave(): SaveRunner {
  const { accountScope } = useClient();
  const [account] = useState(accountScope);
  const saving = useSingleFlightSave();
  return {
    ...saving,
    run: (task, fallbackMessage) =>
      saving.run(async () => {
        account.throwIfAborted();
        return task();
      }, fallbackMessage),
  };
}
