import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { RULES_CHANGED } from '../../../foundation/model/settings/autoReviewRules.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createReviewInstructionsClient } from '../clients/reviewInstructions.ts';
import { FIELD_PUSH_WAITS } from './confirmedFieldPush.ts';
import { reviewInstructionHandlers } from './reviewInstructionHandlers.ts';

const NONE: ReviewInstructions = { isEnabled: true, allowInstructions: [], blockInstructions: [] };
const instructions: ReviewInstructions = {
  ...NONE,
  allowInstructions: ['Read mail'],
  approvalMode: 'read_only',
};

let bench: BackendBench;
let principal: string;
beforeEach(async () => {
  bench = await openBackendBench();
  principal = await bench.signIn('ada@example.test');
});
afterEach(() => bench.close());

function openComputer() {
  const held = { here: NONE, box: [] as unknown[] };
  const handlers = reviewInstructionHandlers({
    settings: {
      getActiveAccountScope: () => accountScopeOfPrincipal({ principal }),
      getAutoReviewInstructions: () => held.here,
      setAutoReviewInstructions: (given) => void (held.here = given),
    },
    server: createReviewInstructionsClient({ access: bench.access }),
    scheduler: {
      push: async (_scope, _key, push) => void held.box.push(push.readCurrent().autoReviewInstructions),
    },
    wait: createRetryPolicy(FIELD_PUSH_WAITS),
  });
  return { held, ...handlers };
}

test('a saved rule reaches this computer, the box and other computers, and a failed save none of them', async () => {
  const [first, second] = [openComputer(), openComputer()];
  const save = () => first.setAutoReviewInstructions({ instructions, save: { surface: 'approval_card' } });
  await bench.cloud.control.setFault({
    call: 'UpdateOrvoBotUserRuntimeSettings',
    times: 1,
    does: backendRefusal('unavailable'),
  });
  await expect(save()).rejects.toThrow();
  expect(first.held).toEqual({ here: NONE, box: [] });

  await save();
  expect(first.held).toEqual({ here: instructions, box: [instructions] });
  expect(await second.getAutoReviewInstructions()).toEqual(instructions);
  await bench.cloud.control.setReachable({ isReachable: false });
  expect(await second.getAutoReviewInstructions()).toEqual(instructions);
});

test('the second of two saves based on the same rules is refused', async () => {
  const computer = openComputer();
  const save = (rule: string) =>
    computer.setAutoReviewInstructions({
      instructions: { ...NONE, allowInstructions: [rule] },
      basedOn: NONE,
    });
  expect(await Promise.allSettled([save('first'), save('second')])).toMatchObject([
    { status: 'fulfilled' },
    { reason: { code: RULES_CHANGED } },
  ]);
  expect((await computer.getAutoReviewInstructions()).allowInstructions).toEqual(['first']);
});

test('a rule isn’t saved if the account changes before it is sent', async () => {
  const computer = openComputer();
  const bob = await bench.signIn('bob@example.test');
  const saving = computer.setAutoReviewInstructions({ instructions });
  principal = bob;
  await expect(saving).rejects.toThrow();
  expect(await computer.getAutoReviewInstructions()).toEqual(NONE);
});

test('a save that hangs doesn’t hold up the next account’s', async () => {
  const computer = openComputer();
  const { control } = bench.cloud;
  const call = 'UpdateOrvoBotUserRuntimeSettings';
  await control.setFault({ call, times: 1, does: { kind: 'hold-reply' } });
  const hanging = computer.setAutoReviewInstructions({ instructions });
  await control.waitForCalls({ call, count: 1 });
  principal = await bench.signIn('bob@example.test');
  expect(await computer.setAutoReviewInstructions({ instructions })).toEqual(instructions);
  await control.clearFaults();
  await expect(hanging).rejects.toThrow();
});
