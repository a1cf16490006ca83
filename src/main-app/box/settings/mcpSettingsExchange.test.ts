import { expect, test } from 'vitest';
import type { BoxHostSettings } from '../../../contracts/coordinator/hostSettings.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { exchangeMcpSettings, type McpSettingsExchangeDeps } from './mcpSettingsExchange.ts';

const scope = 'ada' as AccountScope;

test.each([
  ['stay when the box doesn’t know of any', {}, { mail: ['send'] }],
  ['are freed when the box has none any more', { mcpDisabledToolsByServerId: {} }, {}],
  [
    'grow when the box has another one',
    { mcpDisabledToolsByServerId: { mail: ['send', 'delete'] } },
    { mail: ['send', 'delete'] },
  ],
])('the user’s blocked tools %s', async (_, answered, expected) => {
  const agreed = { instructions: { mail: 'Be brief' }, disabledTools: { mail: ['send'] }, scopes: {} };
  let disabled: Readonly<Record<string, readonly string[]>> = agreed.disabledTools;
  let instructions: Readonly<Record<string, string>> = agreed.instructions;
  const settings = {
    getActiveAccountScope: () => scope,
    getAccountGeneration: () => 1,
    getToolPermissions: () => undefined,
    setToolPermissions() {},
    getMcpCustomInstructionsByServerId: () => instructions,
    setMcpCustomInstructionsByServerId(next: typeof instructions) {
      instructions = next;
    },
    getMcpDisabledToolsByServerId: () => disabled,
    setMcpDisabledToolsByServerId(next: typeof disabled) {
      disabled = next;
    },
    getMcpSettingsInBox: () => agreed,
    setMcpSettingsInBox() {},
  } as unknown as McpSettingsExchangeDeps['settings'];
  const written: unknown[] = [];
  const box = { mcpCustomInstructionsAccountScope: scope, ...answered } as BoxHostSettings;
  await exchangeMcpSettings({
    settings,
    boxAccountScope: () => scope,
    readBox: async () => box,
    writeBox: async (patch) => written.push(patch),
  });
  // An older box keeps instructions by name. If they were cleared, nobody would send them again.
  expect(written).toEqual([expect.not.objectContaining({ mcpCustomInstructions: {} })]);
  expect(disabled).toEqual(expected);
  expect(instructions).toEqual({ mail: 'Be brief' });
});
