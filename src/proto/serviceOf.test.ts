import { expect, test } from 'vitest';
import { TranscriptsMethods } from './duzaziru/v1/transcripts_pb.js';
import { UserProfileMethods } from './duzaziru/v1/user_profile_pb.js';
import { serviceOf } from './serviceOf.ts';

test('method families join into one service under its real name', () => {
  const service = serviceOf('duzaziru.v1.OrvoBotService', TranscriptsMethods, UserProfileMethods);
  expect(service.methods.length).toBe(TranscriptsMethods.methods.length + UserProfileMethods.methods.length);
  expect(new Set(service.methods.map((method) => method.parent.typeName))).toEqual(
    new Set(['duzaziru.v1.OrvoBotService']),
  );
});
