import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { bytes, nonBlankText, text, textMatching } from '../../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcObject,
  rpcOptional,
  rpcRecord,
} from '../../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
import {
  type AddressResolveResult,
  type AddressSuggestResult,
  TAMB_ADDRESS_LOOKUP_QUERY_MAX_LENGTH,
} from '../addresses.ts';
import type { CardImageVerdict, CardPhotoRead } from '../cardPhotos.ts';
import type { TryOnImage } from '../tryOnImage.ts';
import { type LoginImport, VAULT_LENGTHS, type VaultCredential } from '../vault.ts';

const SELFIE_MAX_LENGTH = 7_000_000;

const shortText = textMatching(
  `string of at most ${VAULT_LENGTHS.part} characters`,
  (value) => value.trim().length <= VAULT_LENGTHS.part,
);
const addressQuery = textMatching(
  'string of at most 200 characters',
  (value) => value.length <= TAMB_ADDRESS_LOOKUP_QUERY_MAX_LENGTH,
);
/** Lets a lookup service count the texts that a user typed for one address as one search. */
const sessionToken = textMatching('URL-safe token of at most 36 characters', (value) =>
  /^[\w-]{0,36}$/.test(value),
);
const selfie = textMatching(
  'a png, jpeg, or webp base64 data URL',
  (value) => value.length <= SELFIE_MAX_LENGTH && /^data:image\/(?:png|jpeg|webp);base64,/.test(value),
);

const addressLines = {
  line1: shortText,
  line2: shortText,
  city: shortText,
  region: shortText,
  postalCode: shortText,
  country: shortText,
};
const login = { title: text, username: text, notes: text, sites: rpcArray(text), password: text };
const photo = { image: bytes, mimeType: nonBlankText };
const accountSlot = nonBlankText;

const paymentMethod = rpcVariants('kind', {
  vault_card: { credentialId: nonBlankText },
  zell_money: {},
  stripe_link: {},
  shop_pay: {},
});
export type PaymentMethod = Checked<typeof paymentMethod>;

interface UserProfile {
  selfie: { imageUrl: string } | null;
}

export const vaultMethods = {
  listOrvoBotVaultCredentials: rpcMethod<VaultCredential[]>().noArgs,
  putOrvoBotVaultCredential: rpcMethod<VaultCredential>().args({ id: text, ...login }),
  createOrvoBotVaultLogins: rpcMethod<LoginImport[]>().args({
    logins: rpcArray(rpcObject(login)),
    accountSlot,
  }),
  deleteOrvoBotVaultCredential: rpcMethod().args({ id: nonBlankText }),
  putOrvoBotVaultContact: rpcMethod<VaultCredential>().args({
    id: text,
    title: text,
    contact: rpcObject({
      ...addressLines,
      name: text,
      phone: text,
      email: text,
      more: rpcOptional(rpcObject({ emails: rpcArray(shortText), phones: rpcArray(shortText) })),
    }),
    notes: rpcOptional(text),
  }),

  // Cards
  createOrvoBotVaultCard: rpcMethod<VaultCredential>().args({ values: rpcRecord(text), accountSlot }),
  updateOrvoBotVaultCard: rpcMethod<VaultCredential>().args({
    id: nonBlankText,
    holderName: shortText,
    nickname: shortText,
    expiry: text,
    billingAddress: rpcObject(addressLines),
    billingAddressId: text,
    notes: rpcOptional(text),
  }),
  readOrvoBotCardPhoto: rpcMethod<CardPhotoRead>().args({
    readId: nonBlankText,
    photos: rpcArray(rpcObject(photo)),
  }),
  cancelOrvoBotCardPhotoRead: rpcMethod().args({ readId: nonBlankText }),
  screenOrvoBotCardImage: rpcMethod<CardImageVerdict>().args(photo),
  /** The system's own page, on which the user lets the app use the camera. On a Mac only. */
  openCameraSettings: rpcMethod().noArgs,
  getOrvoBotDefaultPaymentMethod: rpcMethod<PaymentMethod | null>().noArgs,
  setOrvoBotDefaultPaymentMethod: rpcMethod<PaymentMethod | null>().args({ method: paymentMethod }),

  // Logins that a team Bot may use
  listTeamBotVaultLogins: rpcMethod<VaultCredential[]>().args({ serverId: nonBlankText }),
  putTeamBotVaultLogin: rpcMethod<VaultCredential>().args({ serverId: nonBlankText, id: text, ...login }),
  deleteTeamBotVaultLogin: rpcMethod().args({ serverId: nonBlankText, id: nonBlankText }),

  suggestAddresses: rpcMethod<AddressSuggestResult>().args({ query: addressQuery, sessionToken }),
  resolveAddress: rpcMethod<AddressResolveResult>().args({
    suggestion: rpcObject({ id: nonBlankText, title: text, subtitle: text }),
    sessionToken,
  }),

  // The user's picture, and what they tried on
  getOrvoBotUserProfile: rpcMethod<UserProfile>().noArgs,
  setOrvoBotUserProfileSelfie: rpcMethod<UserProfile>().args({
    imageDataUrl: selfie,
    accountSlot,
  }),
  deleteOrvoBotUserProfileSelfie: rpcMethod<UserProfile>().args({ accountSlot }),
  listOrvoBotTryOnImages: rpcMethod<TryOnImage[]>().args({ productId: nonBlankText }),
  deleteOrvoBotTryOnImage: rpcMethod().args({ productId: nonBlankText, id: nonBlankText, accountSlot }),
};
