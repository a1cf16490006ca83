import { expect, test } from 'vitest';
import { accountScopeOfToken } from '../../../foundation/model/accounts/accountScope.ts';
import type { AutoTopUpRule } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import { mivrenPrepaidSettingsClient } from './prepaidSettings.ts';
import { scriptedBackend } from './testing/scriptedBackend.ts';

test.each([
  [{ kind: 'personal' }, undefined],
  [{ kind: 'team', teamId: 7 }, 7],
] as const)(
  'settings reach the wallet %o as they were given, and come back as they are stored',
  async (wallet, teamId) => {
    const stored: unknown[] = [];
    const store = (request: { teamId?: number; rule?: AutoTopUpRule | undefined }) => {
      stored.push([request.teamId, request.rule]);
      return { rule: request.rule };
    };
    const access = scriptedBackend({
      setUserPrepaidAutoTopUp: store,
      setTeamPrepaidAutoTopUp: store,
      setHardLimit: () => ({ hardLimit: 60 }),
    });
    const accessToken = await access.getAccessToken({ backendUrl: access.backend.backendUrl });
    const client = mivrenPrepaidSettingsClient(access, {
      wallet,
      expectedAccountScope: accountScopeOfToken({ accessToken }),
    });

    const rule = { enabled: true, thresholdCents: 500, topUpAmountCents: 2000 };
    expect(await client.setPrepaidAutoTopUp(rule)).toEqual({ kind: 'ok', rule });
    expect(stored).toMatchObject([[teamId, { thresholdCents: 500n, topUpAmountCents: 2000n }]]);

    const limitOf = (hardLimit: number) => ({ hardLimit, noUsageBasedAllowed: false });
    // The limit that counts is the one that the backend returns.
    expect(await client.setPrepaidHardLimit(limitOf(80))).toEqual({ kind: 'ok', hardLimit: limitOf(60) });
  },
);
