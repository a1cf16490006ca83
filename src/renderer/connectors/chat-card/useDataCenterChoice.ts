import { useMemo } from 'react';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { type Alerts, useAlert } from '../../client/notices/useAlert.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/**
 * Returns what a sign-in to the server has to name, which for most is nothing. Null when the user doesn't want to
 * choose.
 */
type ChooseDataCenter = (
  server: Pick<McpServerSummary, 'name' | 'dataCenters'>,
) => Promise<{ dataCenter?: string } | null>;

/** Some services keep each account in one data center, and sign in there. */
export function createDataCenterChoice({
  say,
  raise,
}: Pick<Texts, 'say'> & Pick<Alerts, 'raise'>): ChooseDataCenter {
  let lastPicked = '';
  return async ({ name: connectorName, dataCenters = [] }) => {
    if (dataCenters.length === 0) return {};
    let picked: { dataCenter: string } | null = null;
    const isConfirmed = await raise({
      kind: 'confirm',
      title: say(text.dataCenterTitle, { connectorName }),
      description: say(text.dataCenterDescription, { connectorName }),
      confirmLabel: say(text.continue),
      cancelLabel: say(text.cancel),
      size: 'md',
      closeOnOutsidePress: false,
      staysWhileBusy: true,
      choices: {
        label: say(text.dataCenters),
        options: dataCenters.map(({ id, label }) => ({ value: id, label })),
        // The last pick may be a data center of another service.
        choice: dataCenters.some(({ id }) => id === lastPicked) ? lastPicked : '',
      },
      async perform(choice) {
        if (!choice) return say(text.pickOne);
        lastPicked = choice;
        picked = { dataCenter: choice };
        return null;
      },
    });
    return isConfirmed ? picked : null;
  };
}

export function useDataCenterChoice(): ChooseDataCenter {
  const say = useTranslate();
  const { raise } = useAlert();
  return useMemo(() => createDataCenterChoice({ say, raise }), [say, raise]);
}
