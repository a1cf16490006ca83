import type { HandlerContext } from '@connectrpc/connect';
import { UserProfileMethods } from '../../proto/duzaziru/v1/user_profile_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';

export const selfieOf = (context: HandlerContext) =>
  callerOf(context).keep('selfie', () => ({ imageUrl: '' }));

const replyWith = (selfie: { imageUrl: string }) => ({ profile: selfie.imageUrl === '' ? {} : { selfie } });

export const profileMethods = [
  backendMethods('OrvoBotService', UserProfileMethods, {
    getOrvoBotUserProfile: (_, context) => replyWith(selfieOf(context)),
    setOrvoBotUserProfilePhoto: ({ imageDataUrl }, context) =>
      replyWith(Object.assign(selfieOf(context), { imageUrl: imageDataUrl })),
    deleteOrvoBotUserProfilePhoto: (_, context) =>
      replyWith(Object.assign(selfieOf(context), { imageUrl: '' })),
  }),
];
