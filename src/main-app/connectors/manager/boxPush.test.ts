import { expect, test, vi } from 'vitest';
import type { BoxHostSettings, HostSettingsPatch } from '../../../contracts/coordinator/hostSettings.ts';
import { realClock } from '../../../foundation/clock.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { createBoxPush } from './boxPush.ts';

test('a box that knows instructions only by server name gets them once', async () => {
  const scope = 'ada' as AccountScope;
  const inBox: Record<string, unknown> = {};
  const push = vi.fn(
    async ({ mcpCustomInstructionsByServerId: _unknown, ...patch }: HostSettingsPatch) =>
      Object.assign(inBox, patch) as BoxHostSettings,
  );
  const setMcpSettingsInBox = vi.fn();
  const pushToBox = createBoxPush({
    account: { scope, hasLeft: () => false } as never,
    settings: {
      getMcpCustomInstructionsByServerId: () => ({ 42: 'Be brief', 43: '' }),
      getMcpDisabledToolsByServerId: () => ({}),
      getToolPermissions: () => undefined,
      getMcpSettingsInBox: () => undefined,
      setMcpSettingsInBox,
    },
    box: { hostSettings: { push, read: async () => inBox } as never, accountScope: () => scope },
    registry: { resolveDisplayServer: async (id) => ({ name: `Notes ${id}` }) as never },
    clock: { ...realClock, schedule: (_, run) => realClock.schedule(0, run) },
  });
  pushToBox();
  await vi.waitFor(() => expect(setMcpSettingsInBox).toHaveBeenCalled());
  expect(inBox.mcpCustomInstructions).toEqual({ 'Notes 42': 'Be brief' });
  // Time for another attempt.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(push).toHaveBeenCalledTimes(2);
});
