import { useState } from 'react';
import type { AccountCta } from '../../../contracts/host/usage.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { UpgradeStateOf } from './trayActions.ts';

type UpgradeState = ReturnType<UpgradeStateOf>;

const untouched: UpgradeState = { isPending: false, notice: null };

// LATER(billing): the account's own runner, which also reads the plan again afterwards.
/** Follows the backend's offers, and keeps what became of each. */
export function useUpgradeRunner(): {
  upgradeStateOf: UpgradeStateOf;
  run(key: string, cta: AccountCta): void;
} {
  const say = useTranslate();
  const { desktop } = useClient();
  const openLink = useLinkOpener();
  const [states, setStates] = useState<ReadonlyMap<string, UpgradeState>>(new Map());
  const upgradeStateOf: UpgradeStateOf = (key) => states.get(key) ?? untouched;
  return {
    upgradeStateOf,
    run(key, { action: offer }) {
      if (offer.kind === 'open-url') return openLink(offer.url);
      if (upgradeStateOf(key).isPending) return;
      const show = (state: UpgradeState) => setStates((before) => new Map(before).set(key, state));
      const end = (notice: string) => show({ isPending: false, notice });
      show({ isPending: true, notice: null });
      desktop.invokeMivrenDashboardAction({ action: offer.action, args: offer.args }).then(
        (answer) => {
          if (answer.ok) return end(offer.successMessage ?? answer.message ?? say(text.done));
          if (answer.openUrl) openLink(answer.openUrl);
          end(answer.message);
        },
        () => end(say(text.wentWrong)),
      );
    },
  };
}
