import type { ArgsOf, ResultOf } from '../../../contracts/host/mainEdge.ts';
import { orvoBotTryOnImageOf } from '../../../contracts/host/tryOnImage.ts';
import { CardLookupsMethods } from '../../../proto/duzaziru/v1/card_lookups_pb.js';
import {
  type OrvoBotUserProfile,
  OrvoBotUserProfilePhotoKind,
  UserProfileMethods,
} from '../../../proto/duzaziru/v1/user_profile_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { backendAccessForSlot } from '../../accounts/backend/accountClients.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';

const ProfileService = serviceOf('duzaziru.v1.OrvoBotService', UserProfileMethods);
const TryOnService = serviceOf('duzaziru.v1.OrvoBotService', CardLookupsMethods);

const kind = OrvoBotUserProfilePhotoKind.SELFIE;

const profileOf = ({
  profile,
}: {
  profile?: OrvoBotUserProfile | undefined;
}): ResultOf<'getOrvoBotUserProfile'> => ({
  selfie: profile?.selfie?.imageUrl ? { imageUrl: profile.selfie.imageUrl } : null,
});

/** The user's selfie, and the pictures of them wearing a product. A change reaches only the account that it names. */
export function createUserProfileClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(ProfileService, deps);
  const tryOn = botClient(TryOnService, deps);
  const boundTo = (accountSlot: string) => ({
    ...deps,
    access: backendAccessForSlot(deps.access, accountSlot),
  });
  const serviceFor = (accountSlot: string) => botClient(ProfileService, boundTo(accountSlot)).service();
  return {
    get: async () => profileOf(await service().getOrvoBotUserProfile({}, callOptions)),
    setSelfie: async ({ imageDataUrl, accountSlot }: ArgsOf<'setOrvoBotUserProfileSelfie'>) =>
      profileOf(
        await serviceFor(accountSlot).setOrvoBotUserProfilePhoto({ kind, imageDataUrl }, callOptions),
      ),
    deleteSelfie: async (accountSlot: string) =>
      profileOf(await serviceFor(accountSlot).deleteOrvoBotUserProfilePhoto({ kind }, callOptions)),
    listTryOnImages: async (productId: string) =>
      (await tryOn.service().listOrvoBotTryOnImages({ productId }, callOptions)).images.map(
        orvoBotTryOnImageOf,
      ),
    async deleteTryOnImage({ productId, id, accountSlot }: ArgsOf<'deleteOrvoBotTryOnImage'>) {
      await botClient(TryOnService, boundTo(accountSlot))
        .service()
        .deleteOrvoBotTryOnImage({ productId, id }, callOptions);
    },
  };
}

export type OrvoBotUserProfileClient = ReturnType<typeof createUserProfileClient>;
