import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { foldText } from '../../../foundation/searchWords.ts';
import type { Client } from '../../client/client.ts';

export type MicrosoftAccountChoice = 'work' | 'workOrPersonal';

/** Microsoft's services for organizations don't take private accounts, but the others do. */
const services: readonly [RegExp, MicrosoftAccountChoice][] = [
  [/\b(sharepoint|microsoft teams)\b/, 'work'],
  [/\b(outlook|onedrive|onenote|microsoft to do)\b/, 'workOrPersonal'],
];

export const microsoftAccountChoiceOf = ({
  name,
  pluginDisplayName = name,
}: Pick<McpServerSummary, 'name' | 'pluginDisplayName'>): MicrosoftAccountChoice | undefined =>
  services.find(([service]) => service.test(foldText(pluginDisplayName)))?.[1];

const WORK_DEFAULT_GATE = 'tamb_microsoft_work_default';

/** If the user hasn't said which kind of account they have, Microsoft's page asks for a work account. */
export function defaultMicrosoftAccountType(
  server: Pick<McpServerSummary, 'name' | 'pluginDisplayName'>,
  experiments: Pick<Client['experiments'], 'isGateOn' | 'logGateExposure'>,
): 'work-default' | undefined {
  if (microsoftAccountChoiceOf(server) !== 'workOrPersonal') return undefined;
  experiments.logGateExposure(WORK_DEFAULT_GATE);
  return experiments.isGateOn(WORK_DEFAULT_GATE) ? 'work-default' : undefined;
}
