import type { BoxHostSettings, HostSettingsPatch } from '../../../contracts/coordinator/hostSettings.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { isStringArray, isUnknownRecord, textEntriesOf } from '../../../foundation/validate/records.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/refusedWrites.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { fenceAccount } from '../../accounts/accountFence.ts';

export interface McpSettingsExchangeDeps {
  settings: Pick<
    TrackedDesktopSettingsStore,
    | 'getActiveAccountScope'
    | 'getAccountGeneration'
    | 'getWriteGeneration'
    | 'getToolPermissions'
    | 'getMcpCustomInstructionsByServerId'
    | 'setMcpCustomInstructionsByServerId'
    | 'getMcpDisabledToolsByServerId'
    | 'setMcpDisabledToolsByServerId'
  >;
  /** Scope of the account that the box belongs to. */
  boxAccountScope(): AccountScope | undefined;
  readBox(): Promise<BoxHostSettings>;
  writeBox(patch: HostSettingsPatch): Promise<unknown>;
}

type ByServer<Value> = Readonly<Record<string, Value>>;

/**
 * Brings what the user told the Bots about their servers to the same state here and in the box. False when another
 * account came in between: its own exchange follows.
 */
export async function exchangeMcpSettings(deps: McpSettingsExchangeDeps): Promise<boolean> {
  const { settings, writeBox } = deps;
  const account = fenceAccount(settings);
  const scope = deps.boxAccountScope();
  const box = await deps.readBox();
  const isStillOurs = () =>
    scope !== undefined && scope === account.scope && !account.hasLeft() && scope === deps.boxAccountScope();
  if (!isStillOurs()) return false;

  const generation = settings.getWriteGeneration();
  const before = localSettings(deps);
  const ofThisAccount = { mcpCustomInstructionsAccountScope: scope, mcpCustomInstructions: {} };
  if (box.mcpCustomInstructionsAccountScope !== scope) {
    await writeBox({
      ...ofThisAccount,
      mcpCustomInstructionsByServerId: before.instructions,
      mcpDisabledToolsByServerId: before.disabledTools,
      toolPermissions: settings.getToolPermissions() ?? { scopes: {} },
    });
    return isStillOurs();
  }

  const instructions = { ...before.instructions, ...textEntriesOf(box.mcpCustomInstructionsByServerId) };
  const disabledTools = union(before.disabledTools, textListsOf(box.mcpDisabledToolsByServerId));
  await writeBox({
    ...ofThisAccount,
    mcpCustomInstructionsByServerId: instructions,
    mcpDisabledToolsByServerId: disabledTools,
  });
  if (!isStillOurs()) return false;

  const now = settings.getWriteGeneration() === generation ? before : localSettings(deps);
  skipRefusedSettingsWrite(() => {
    settings.setMcpCustomInstructionsByServerId(
      withEdits(instructions, { before: before.instructions, now: now.instructions }),
    );
    settings.setMcpDisabledToolsByServerId(
      withEdits(disabledTools, { before: before.disabledTools, now: now.disabledTools }),
    );
  }, 'mcp-settings-exchange');
  return true;
}

const localSettings = ({ settings }: Pick<McpSettingsExchangeDeps, 'settings'>) => ({
  instructions: settings.getMcpCustomInstructionsByServerId() as ByServer<string>,
  disabledTools: settings.getMcpDisabledToolsByServerId() as ByServer<readonly string[]>,
});

const textListsOf = (value: unknown): Record<string, string[]> =>
  Object.fromEntries(
    Object.entries(isUnknownRecord(value) ? value : {}).filter((entry): entry is [string, string[]] =>
      isStringArray(entry[1]),
    ),
  );

/** What the user has switched off on any computer stays off. */
function union(one: ByServer<readonly string[]>, other: ByServer<readonly string[]>) {
  const toolsOf = new Map<string, Set<string>>();
  for (const [serverId, tools] of [...Object.entries(one), ...Object.entries(other)])
    toolsOf.set(serverId, new Set([...(toolsOf.get(serverId) ?? []), ...tools]));
  return Object.fromEntries([...toolsOf].map(([serverId, tools]) => [serverId, [...tools]]));
}

/** The user may have changed something while the box was being asked, and that is newer. */
function withEdits<Value>(
  merged: ByServer<Value>,
  { before, now }: { before: ByServer<Value>; now: ByServer<Value> },
): ByServer<Value> {
  const [was, is] = [new Map(Object.entries(before)), new Map(Object.entries(now))];
  const result = new Map(Object.entries(merged));
  for (const serverId of new Set([...was.keys(), ...is.keys()])) {
    const edited = is.get(serverId);
    if (areJsonValuesEqual(was.get(serverId), edited)) continue;
    if (edited === undefined) result.delete(serverId);
    else result.set(serverId, edited);
  }
  return Object.fromEntries(result);
}
