import { flag, number, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import type { SendMessageEntry } from '../transcriptEntry.ts';

/** Among a form's values: the name under which its address goes into the vault. */
export const VAULT_LABEL_KEY = 'vault_contact_label';

const field = rpcObject({
  id: text,
  label: text,
  type: text,
  required: rpcOptional(flag),
  secret: rpcOptional(flag),
  placeholder: rpcOptional(text),
  options: rpcOptional(rpcArray(rpcObject({ label: text, value: text }))),
  /** As in HTML: "section-home address-line1". */
  autocomplete: rpcOptional(text),
});

const formRequest = rpcObject({
  title: text,
  instruction: rpcOptional(text),
  fields: rpcArray(field),
  /** The site in which the Bot fills in the values. */
  destinationUrl: rpcOptional(text),
  /** The host that the Bot's browser has open. */
  liveHost: rpcOptional(text),
  /** The form exists to fill the vault, so saving is no choice. */
  requiresVaultSave: rpcOptional(flag),
});

const phoneCallQuestion = rpcObject({ expiresAtMs: rpcOptional(number) });

/** One field of a form that a Bot asks the user to fill. */
export type UserFormField = Checked<typeof field>;
export type FormRequest = Checked<typeof formRequest>;
export type FieldOption = NonNullable<UserFormField['options']>[number];
/** By field id. A checkbox holds "true" or "false" once it was set. */
export type FormValues = Readonly<Record<string, string>>;

/** Absent when it is malformed. Two fields of one id would share a value, which may be a secret. */
export function formRequestOf({
  message,
}: {
  message: Readonly<Record<string, unknown>>;
}): FormRequest | undefined {
  const read = formRequest.check(message.formRequest, []);
  if (!read.ok) return undefined;
  const { fields } = read.value;
  return new Set(fields.map(({ id }) => id)).size === fields.length ? read.value : undefined;
}

export const isPhoneCallQuestion = ({ message }: SendMessageEntry): boolean =>
  message.phoneCallQuestion != null;

/** Until when the call waits for an answer. Absent when it doesn't say. */
export function questionDeadlineOf({ message }: SendMessageEntry): number | undefined {
  const read = phoneCallQuestion.check(message.phoneCallQuestion, []);
  return read.ok ? read.value.expiresAtMs : undefined;
}

export function destinationOf({ destinationUrl = '' }: FormRequest): URL | undefined {
  const url = URL.parse(destinationUrl);
  return url && /^https?:$/.test(url.protocol) ? url : undefined;
}
