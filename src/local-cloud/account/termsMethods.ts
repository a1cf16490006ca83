import type { HandlerContext } from '@connectrpc/connect';
import type { Clock } from '../../foundation/clock.ts';
import { UserProfileMethods } from '../../proto/duzaziru/v1/user_profile_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';

const termsOf = (context: HandlerContext) =>
  callerOf(context).keep<{ seenAtMs?: number }>('terms', () => ({}));

export const termsMethods = ({ clock }: { clock: Clock }) =>
  backendMethods('OrvoBotService', UserProfileMethods, {
    getOrvoBotTermsSeen(_, context) {
      const { seenAtMs } = termsOf(context);
      return seenAtMs === undefined ? {} : { termsSeenAtMs: BigInt(seenAtMs) };
    },
    markOrvoBotTermsSeen: (_, context) => ({
      termsSeenAtMs: BigInt((termsOf(context).seenAtMs ??= clock.now())),
    }),
  });
