import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';

/** Opens a page on which the account may change. Once the user is back, the usage is read again. */
export function useBillingPage(): (url: string) => void {
  const { desktop, usageSummary } = useClient();
  return (url) => {
    usageSummary.expectChange();
    reportOutcome('settings-usage', desktop.openExternal({ url }));
  };
}
