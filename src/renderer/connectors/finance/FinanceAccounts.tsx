import { mcpStatusText } from '../../client/integrations/mcp/connectorTexts.ts';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { AccountSlots, type AccountSlotsProps } from '../plugin-detail/AccountSlots.tsx';
import { FINANCE_PLUGIN } from './financePlugin.ts';
import { LinkedBanks } from './LinkedBanks.tsx';

export const isFinanceEntry = ({ pluginName }: Pick<CatalogEntry, 'pluginName'>): boolean =>
  pluginName === FINANCE_PLUGIN;

/** The banks that the user has linked, or why they can't be used. */
export function FinanceAccounts(props: AccountSlotsProps) {
  const texts = useTexts();
  const { slots, isBusy } = props;
  if (slots.some(({ status }) => status === 'connected' || status === 'initializing'))
    return <LinkedBanks isBusy={isBusy} />;
  const reason = slots
    .filter(({ status }) => status !== 'needsAuth')
    .map(({ statusDetail }) => mcpStatusText(statusDetail, texts))
    .find((one) => one !== null);
  return reason ? <KitNotice sentiment="warning" title={reason} /> : <AccountSlots {...props} />;
}
