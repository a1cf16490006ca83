import { payloadNamed } from '../validate/payload.ts';
import { type Checked, rpcArray, rpcObject, rpcString } from '../validate/rpcValidator.ts';

/** A mail as it goes out through the Mail app. An approval holds for exactly one message. */
export const macMailMessage = payloadNamed(
  'Mac Mail message',
  rpcObject({
    from: rpcString(),
    to: rpcArray(rpcString()),
    cc: rpcArray(rpcString()),
    subject: rpcString(),
    body: rpcString(),
  }),
);
export type MacMailMessage = Checked<typeof macMailMessage>;
