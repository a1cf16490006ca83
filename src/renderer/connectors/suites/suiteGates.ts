import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { Client } from '../../client/client.ts';
import { defaultMicrosoftAccountType, microsoftAccountChoiceOf } from '../plugin-detail/microsoftAccounts.ts';

/**
 * Whether the sign-in to a server offers its maker's other apps, too. Those of Microsoft belong to accounts of
 * organizations, so the app offers them at least where it asks for such an account by itself.
 */
export const isSuiteOn = (
  server: Pick<McpServerSummary, 'name' | 'pluginDisplayName'>,
  experiments: Pick<Client['experiments'], 'isGateOn' | 'logGateExposure'>,
): boolean =>
  experiments.isGateOn('tamb_connector_suites') &&
  (microsoftAccountChoiceOf(server)
    ? experiments.isGateOn('tamb_microsoft_suite') ||
      defaultMicrosoftAccountType(server, experiments) !== undefined
    : experiments.isGateOn('tamb_google_suite'));
