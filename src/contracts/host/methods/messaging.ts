import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, flag, nonBlankText, textMatching } from '../../../foundation/validate/namedValidators.ts';
import { refused, rpcArray, rpcOptional, rpcValidator } from '../../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
import { rosterPhotoKey } from '../rosterPhotos.ts';
import {
  type GroupChatLog,
  isTextingEmail,
  type LinkCode,
  type LinkedPhone,
  type LinkStatus,
  type TextingPrompt,
} from '../texting.ts';

const phoneNumber = textMatching('an E.164 phone number', (value) => /^\+[1-9]\d{6,14}$/.test(value));
const email = textMatching('an email address', isTextingEmail);
const sixDigitCode = textMatching('a six-digit code', (value) => /^\d{6}$/.test(value));
const linkToken = textMatching('a texting link token', (value) => /^[\w-]{16,128}$/.test(value));

/** Where the user gets texts. A prefilled address is known to the backend only. */
const textingAddress = rpcVariants('kind', {
  phone: { number: phoneNumber },
  apple_id_email: { email },
  prefill: { prefillId: nonBlankText, maskedAddress: nonBlankText },
});

const PHOTO_MAX_LENGTH = 8 * 1024 * 1024;
const CONTACT_PHOTOS = 'at most 3 contact photos';

/** A drawing could carry a script into whatever opens the card. */
const rasterDataUrl = textMatching(
  'a base64 raster image data URL',
  (value) => value.length <= PHOTO_MAX_LENGTH && /^data:image\/(?!svg)[a-z\d.+-]+;base64,/i.test(value),
);
const photoList = rpcArray(
  rpcVariants('kind', { inline: { dataUrl: rasterDataUrl }, roster: { key: rosterPhotoKey } }),
);
const contactPhotos = rpcValidator(CONTACT_PHOTOS, (value, path) =>
  Array.isArray(value) && value.length > 3
    ? refused(path, CONTACT_PHOTOS, 'array')
    : photoList.check(value, path),
);

type CodeSent =
  | {
      kind: 'sent';
      codeId: string;
      expiresAtMs: number;
      resendAfterMs: number;
      maskedAddress: string;
      lineNumber: string;
    }
  | { kind: 'already_linked'; maskedAddress: string }
  | { kind: 'rate_limited'; retryAfterMs: number | null }
  | { kind: 'send_failed'; lineNumber: string | null }
  | { kind: 'no_line' | 'invalid_address' | 'unknown' };

type CodeConfirmed =
  | { kind: 'linked'; arrivedAsSms: boolean; lineNumber: string | null }
  | { kind: 'wrong_code'; triesLeft: number }
  | {
      kind:
        | 'expired'
        | 'too_many_tries'
        | 'needs_move_confirm'
        | 'link_failed'
        | 'linked_elsewhere'
        | 'rate_limited'
        | 'unknown';
    };

/** The user's phone, and the group chats that a Bot takes part in over it. */
export const messagingMethods = {
  getOrvoBotMessagingLinkStatus: rpcMethod<LinkStatus>().noArgs,
  issueOrvoBotMessagingLinkCode: rpcMethod<LinkCode>().noArgs,
  listOrvoBotMessagingLinkedPhones: rpcMethod<LinkedPhone[]>().noArgs,
  unlinkOrvoBotMessagingPhone: rpcMethod().args({ handleId: nonBlankText }),
  sendOrvoBotMessagingPhoneCode: rpcMethod<CodeSent>().args({ address: textingAddress }),
  confirmOrvoBotMessagingPhoneCode: rpcMethod<CodeConfirmed>().args({
    codeId: nonBlankText,
    code: sixDigitCode,
    confirmMove: flag,
  }),
  getOrvoBotMessagingPrompt: rpcMethod<TextingPrompt>().args({ t: rpcOptional(linkToken) }),
  markOrvoBotMessagingPromptSeen: rpcMethod<{ seenAtMs: number }>().noArgs,
  openOrvoBotMessagingContactCard: rpcMethod().args({
    lineNumber: phoneNumber,
    photos: rpcOptional(contactPhotos),
  }),

  getOrvoBotMessagingGroupChatLog: rpcMethod<GroupChatLog>().args({ agentId }),
  leaveOrvoBotMessagingGroup: rpcMethod<
    'left' | 'not_in_group' | 'too_small' | 'muted' | 'unsupported' | 'unavailable' | 'failed'
  >().args({ agentId }),
};
