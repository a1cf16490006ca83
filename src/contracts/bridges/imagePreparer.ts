import { text } from '../../foundation/validate/namedValidators.ts';
import type { Checked } from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';

/** The host sends a picture here, and with it the port for the answer. */
export const PREPARER_CHANNEL = 'tamb:image-preparer:prepare';

export type PreparerRequest =
  /** `mimeHint` is the type that the file's name suggests. */
  { kind: 'picked'; bytes: Uint8Array; mimeHint: string } | { kind: 'generated'; bytes: Uint8Array };

export const preparerReply = rpcVariants('kind', {
  prepared: { dataUrl: text },
  undecodable: {},
  failed: { errorClass: text },
});

export type PreparerReply = Checked<typeof preparerReply>;
