export const ORVO_BOT_SECRET_NAME_MAX_LENGTH = 128;
export const ORVO_BOT_SECRET_VALUE_MIN_LENGTH = 8;
export const ORVO_BOT_SECRET_VALUE_MAX_KIB = 4;

// A secret becomes a variable of the Bot's programs, so it must not shadow one that their environment needs.
const RESERVED_NAMES = new Set(
  'PATH HOME USER SHELL TERM PWD DISPLAY HTTP_PROXY HTTPS_PROXY ALL_PROXY NO_PROXY'.split(' '),
);
const RESERVED_PREFIXES = ['LD_', 'MIVREN_', 'CLOUD_AGENT_', 'TAMB_'];
export const SANDBOX_MARKER = 'MIVREN_SANDBOX';

export type SecretNameProblem =
  | { kind: 'empty' | 'long' | 'format' | 'reserved-sandbox' }
  | { kind: 'reserved-name'; name: string }
  | { kind: 'reserved-prefix'; prefix: string };

export type SecretValueProblem = 'empty' | 'short' | 'long';

export function orvoBotSecretNameProblem(name: string): SecretNameProblem | undefined {
  if (name === '') return { kind: 'empty' };
  if (name.length > ORVO_BOT_SECRET_NAME_MAX_LENGTH) return { kind: 'long' };
  if (!/^[A-Z][A-Z0-9_]*$/.test(name)) return { kind: 'format' };
  if (RESERVED_NAMES.has(name)) return { kind: 'reserved-name', name };
  const prefix = RESERVED_PREFIXES.find((reserved) => name.startsWith(reserved));
  if (prefix) return { kind: 'reserved-prefix', prefix };
  return name.includes(SANDBOX_MARKER) ? { kind: 'reserved-sandbox' } : undefined;
}

export function orvoBotSecretValueProblem(value: string): SecretValueProblem | undefined {
  if (value === '') return 'empty';
  if (value.length < ORVO_BOT_SECRET_VALUE_MIN_LENGTH) return 'short';
  return new TextEncoder().encode(value).length > ORVO_BOT_SECRET_VALUE_MAX_KIB * 1024 ? 'long' : undefined;
}
