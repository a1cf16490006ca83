import { isNonEmptyText } from '../../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/** Where a secret is kept. */
export type SecretPresentation =
  | { kind: 'bot-secret'; varName: string }
  | { kind: 'bot-plugin-variable'; key: string }
  | { kind: 'personal' };

export interface SecretChannel {
  platform: string;
  displayName: string;
}

/** Undefined for a target of a later version: a secret is asked for only when the card can say where it goes. */
export function presentationOf(target: unknown): SecretPresentation | undefined {
  if (!isUnknownRecord(target)) return undefined;
  const { kind, name, key, field } = target;
  if (kind === 'bot-secret') return isNonEmptyText(name) ? { kind, varName: name } : undefined;
  if (kind === 'bot-plugin-variable') return isNonEmptyText(key) ? { kind, key } : undefined;
  const isPersonal = kind === 'box-env' ? isNonEmptyText(name) : channelOf(target) && isNonEmptyText(field);
  return isPersonal ? { kind: 'personal' } : undefined;
}

/** The messaging channel whose credential is asked for. */
export function channelOf(target: unknown): SecretChannel | undefined {
  if (!isUnknownRecord(target) || !isNonEmptyText(target.platform)) return undefined;
  const { platform } = target;
  return { platform, displayName: platform.charAt(0).toUpperCase() + platform.slice(1) };
}
