import { createHash } from 'node:crypto';

const secretHeaders = /authorization|token|cookie|jwt|key/i;
const secretFields = /token|secret|password|verifier|credential|cookie|signature/i;
/** Calls in which any field may be a secret. */
const secretCalls =
  /secret|vault|onepassword|userform|payment|cardfromphoto|passkey|setorvobotagentplugin|mcpconfig|refreshmcp|userplugin|profilephoto|phonecode|usercomputer/i;

const LONGEST_BODY = 1_000_000;

export function withoutSecretHeaders(headers: Record<string, string>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [
      name,
      secretHeaders.test(name) ? digestOf(value) : value,
    ]),
  );
}

export function withoutSecrets(call: string, body: unknown): unknown {
  if (body === undefined) return undefined;
  if (secretCalls.test(call)) return '(secret)';
  const text = JSON.stringify(body, (name, value: unknown) =>
    secretFields.test(name) && value ? '(secret)' : value,
  );
  return text.length > LONGEST_BODY ? `(${text.length} characters)` : JSON.parse(text);
}

const digestOf = (value: string) => `sha256:${createHash('sha256').update(value).digest('hex').slice(0, 16)}`;
