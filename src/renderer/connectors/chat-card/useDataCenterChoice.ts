import { useCallback, useRef } from 'react';
import { useAlert } from '../../client/notices/useAlert.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export interface DataCenterQuestion {
  connectorName: string;
  dataCenters: readonly { id: string; label: string }[];
}

/** Some services keep each account in one place, and sign in there. Null: the user doesn't want to choose. */
export function useDataCenterChoice(): (question: DataCenterQuestion) => Promise<string | null> {
  const say = useTranslate();
  const { raise } = useAlert();
  const lastPicked = useRef('');
  return useCallback(
    async ({ connectorName, dataCenters }) => {
      let picked: string | null = null;
      const isConfirmed = await raise({
        kind: 'confirm',
        title: say(text.dataCenterTitle, { connectorName }),
        description: say(text.dataCenterDescription, { connectorName }),
        confirmLabel: say(text.continue),
        cancelLabel: say(text.cancel),
        size: 'md',
        closeOnOutsidePress: false,
        choices: {
          label: say(text.dataCenters),
          options: dataCenters.map(({ id, label }) => ({ value: id, label })),
          choice: lastPicked.current,
        },
        async perform(choice) {
          if (!choice) return say(text.pickOne);
          lastPicked.current = choice;
          picked = choice;
          return null;
        },
      });
      return isConfirmed ? picked : null;
    },
    [say, raise],
  );
}
