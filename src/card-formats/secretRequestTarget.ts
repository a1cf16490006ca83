import { isUnknownRecord } from '../foundation/validate/records.ts';

/** An older box names only the variable that a secret goes into. Any other entry comes back as it is. */
export function upgradeSecretRequestTarget<Entry extends { kind?: unknown; message?: unknown }>(
  entry: Entry,
): Entry {
  const { message } = entry;
  if (entry.kind !== 'send-message' || !isUnknownRecord(message) || message.type !== 'secret-request')
    return entry;
  const { secretRequest } = message;
  if (!isUnknownRecord(secretRequest) || !isUnknownRecord(secretRequest.target)) return entry;
  const { kind, name, platform, field } = secretRequest.target;
  if (kind !== 'box-env' || typeof name !== 'string') return entry;
  if (typeof platform === 'string' && typeof field === 'string') return entry;
  const target = boxEnvTargetOf(name);
  return { ...entry, message: { ...message, secretRequest: { ...secretRequest, target } } };
}

/** The credential of a messaging channel is named after its platform. */
function boxEnvTargetOf(name: string) {
  const [, platform, field] = /^(discord|slack|telegram)_(.+)$/.exec(name.toLowerCase()) ?? [];
  return { kind: 'box-env', name, ...(platform && { platform, field }) };
}
