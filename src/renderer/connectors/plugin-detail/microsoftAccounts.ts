import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { foldText } from '../../../foundation/searchWords.ts';

export type MicrosoftAccountChoice = 'work' | 'workOrPersonal';

/** Microsoft's services for organizations know no private accounts, the others do. */
const services: readonly [RegExp, MicrosoftAccountChoice][] = [
  [/\b(sharepoint|microsoft teams)\b/, 'work'],
  [/\b(outlook|onedrive|onenote|microsoft to do)\b/, 'workOrPersonal'],
];

export const microsoftAccountChoiceOf = ({
  name,
  pluginDisplayName = name,
}: Pick<McpServerSummary, 'name' | 'pluginDisplayName'>): MicrosoftAccountChoice | undefined =>
  services.find(([service]) => service.test(foldText(pluginDisplayName)))?.[1];
