import type { SendMessageEntry } from '../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { isNonEmptyText } from '../../foundation/validate/bounded.ts';
import type { AppSecretsCardFacts } from '../client/cloud-agents/useCloudAgentAppSecrets.ts';

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** Values that an app can't run without. Null when the message doesn't say for which app, or asks for none. */
export function appSecretsRequestOf({
  message,
}: SendMessageEntry): (AppSecretsCardFacts & { appName: string }) | null {
  const { bcId, projectDir, appName, secrets } = message;
  const asked = (Array.isArray(secrets) ? secrets : [])
    .filter(isUnknownRecord)
    .flatMap(({ name, description }) =>
      isNonEmptyText(name) ? [{ name, ...(isNonEmptyText(description) && { description }) }] : [],
    );
  return isNonEmptyText(bcId) && asked.length > 0
    ? { bcId, projectDir: textOf(projectDir), appName: textOf(appName), secrets: asked }
    : null;
}
