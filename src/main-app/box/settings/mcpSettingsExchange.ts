import type { BoxHostSettings, HostSettingsPatch } from '../../../contracts/coordinator/hostSettings.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { parseToolPermissions } from '../../../foundation/model/connectors/toolPermissions.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { isStringArray, isUnknownRecord, textEntriesOf } from '../../../foundation/validate/records.ts';
import type { McpSettings } from '../../../main-core/settings/mcpSettings.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { fenceAccount } from '../../accounts/accountFence.ts';

export interface McpSettingsExchangeDeps {
  settings: Pick<
    TrackedDesktopSettingsStore,
    | 'getActiveAccountScope'
    | 'getAccountGeneration'
    | 'getToolPermissions'
    | 'setToolPermissions'
    | 'getMcpCustomInstructionsByServerId'
    | 'setMcpCustomInstructionsByServerId'
    | 'getMcpDisabledToolsByServerId'
    | 'setMcpDisabledToolsByServerId'
    | 'getMcpSettingsInBox'
    | 'setMcpSettingsInBox'
  >;
  /** Scope of the account that the box belongs to. */
  boxAccountScope(): AccountScope | undefined;
  readBox(): Promise<BoxHostSettings>;
  writeBox(patch: HostSettingsPatch): Promise<unknown>;
}

type ByServer<Value> = Readonly<Record<string, Value>>;
/** What both sides had when they last met. */
type Agreed = { [Name in keyof McpSettings]: ByServer<unknown> };
const NOTHING: Agreed = { instructions: {}, disabledTools: {}, scopes: {} };

/**
 * Brings what the user told the Bots about their servers to the same state here and in the box. False when another
 * account came in between: its own exchange follows.
 */
export async function exchangeMcpSettings(deps: McpSettingsExchangeDeps): Promise<boolean> {
  const { settings } = deps;
  const account = fenceAccount(settings);
  const scope = deps.boxAccountScope();
  // Read before the box is asked: what is pushed while it answers may be missing from `box`, so `agreed` mustn't have
  // it either.
  const agreed = settings.getMcpSettingsInBox();
  const box = await deps.readBox();
  if (scope === undefined) return false;
  const isStillOurs = () => scope === account.scope && !account.hasLeft() && scope === deps.boxAccountScope();
  if (!isStillOurs()) return false;

  const before = localMcpSettings(settings);
  const isOwnBox = box.mcpCustomInstructionsAccountScope === scope;
  const merged = mergedWithBox(box, { scope, ours: before, agreed });
  const { mcpCustomInstructions, ...patch } = mcpSettingsPatch(scope, merged);
  // An older box has the instructions by name alone, and keeps what it was last sent.
  const keepsNamed = isOwnBox && box.mcpCustomInstructionsByServerId === undefined;
  await deps.writeBox(keepsNamed ? patch : { ...patch, mcpCustomInstructions });
  if (!isStillOurs()) return false;

  // The user may have changed something while the box was being asked, and that is newer.
  const ours = localMcpSettings(settings);
  const next = mergedSettings(merged, ours, before);
  skipRefusedSettingsWrite(() => {
    settings.setMcpCustomInstructionsByServerId(next.instructions);
    settings.setMcpDisabledToolsByServerId(next.disabledTools);
    settings.setToolPermissions({ scopes: next.scopes });
    settings.setMcpSettingsInBox(merged);
  }, 'mcp-settings-exchange');
  // The user's change went to the box separately, and what was written here may have undone it there.
  return areJsonValuesEqual(ours, before) || exchangeMcpSettings(deps);
}

export const localMcpSettings = (
  settings: Pick<
    TrackedDesktopSettingsStore,
    'getMcpCustomInstructionsByServerId' | 'getMcpDisabledToolsByServerId' | 'getToolPermissions'
  >,
): McpSettings => ({
  instructions: settings.getMcpCustomInstructionsByServerId(),
  disabledTools: settings.getMcpDisabledToolsByServerId(),
  scopes: settings.getToolPermissions()?.scopes ?? {},
});

export const mcpSettingsPatch = (
  scope: AccountScope,
  { instructions, disabledTools, scopes }: McpSettings,
) => ({
  mcpCustomInstructionsAccountScope: scope,
  mcpCustomInstructions: {},
  mcpCustomInstructionsByServerId: instructions,
  mcpDisabledToolsByServerId: disabledTools,
  toolPermissions: { scopes },
});

/** What the box has from another account is left out. */
export const mergedWithBox = (
  box: BoxHostSettings,
  { scope, ours, agreed }: { scope: AccountScope; ours: McpSettings; agreed: Agreed | undefined },
): McpSettings =>
  box.mcpCustomInstructionsAccountScope === scope
    ? mergedSettings(boxMcpSettings(box, agreed), ours, agreed)
    : ours;

/** A field that the box doesn't answer is one that it doesn't know, and nothing was changed there. */
const boxMcpSettings = (box: BoxHostSettings, agreed: Agreed = NOTHING): McpSettings => {
  const {
    mcpCustomInstructionsByServerId: instructions = agreed.instructions,
    mcpDisabledToolsByServerId: disabledTools = agreed.disabledTools,
    toolPermissions = { scopes: agreed.scopes },
  } = box;
  return {
    instructions: textEntriesOf(instructions),
    disabledTools: Object.fromEntries(
      Object.entries(isUnknownRecord(disabledTools) ? disabledTools : {}).filter(
        (entry): entry is [string, string[]] => isStringArray(entry[1]),
      ),
    ),
    scopes:
      isUnknownRecord(toolPermissions) && isUnknownRecord(toolPermissions.scopes)
        ? parseToolPermissions({ scopes: toolPermissions.scopes }).scopes
        : {},
  };
};

/** The other side's settings, with what was changed here since both were the same. */
function mergedSettings(theirs: McpSettings, ours: McpSettings, agreed: Agreed | undefined): McpSettings {
  const { instructions, disabledTools, scopes } = agreed ?? NOTHING;
  return {
    instructions: agreed
      ? withEdits(theirs.instructions, { before: instructions, now: ours.instructions })
      : { ...ours.instructions, ...theirs.instructions },
    disabledTools: withToolEdits(theirs.disabledTools, { before: disabledTools, now: ours.disabledTools }),
    scopes: withEdits(theirs.scopes, { before: scopes, now: ours.scopes }),
  };
}

function withEdits<Value>(
  theirs: ByServer<Value>,
  { before, now }: { before: ByServer<unknown>; now: ByServer<Value> },
): ByServer<Value> {
  const [was, is] = [new Map(Object.entries(before)), new Map(Object.entries(now))];
  const result = new Map(Object.entries(theirs));
  for (const serverId of new Set([...was.keys(), ...is.keys()])) {
    const edited = is.get(serverId);
    if (areJsonValuesEqual(was.get(serverId), edited)) continue;
    if (edited === undefined) result.delete(serverId);
    else result.set(serverId, edited);
  }
  return Object.fromEntries(result);
}

/** Each tool by itself: one that was switched off on any computer stays off until it is switched on again. */
function withToolEdits(
  theirs: McpSettings['disabledTools'],
  { before, now }: { before: ByServer<unknown>; now: McpSettings['disabledTools'] },
): McpSettings['disabledTools'] {
  const toolsIn = (all: ByServer<unknown>) => {
    const byServer = new Map(Object.entries(all));
    return (serverId: string) => {
      const tools = byServer.get(serverId);
      return new Set(isStringArray(tools) ? tools : []);
    };
  };
  const [theirsOf, wasOf, isOf] = [toolsIn(theirs), toolsIn(before), toolsIn(now)];
  return Object.fromEntries(
    [...new Set([...Object.keys(now), ...Object.keys(theirs)])].flatMap((serverId) => {
      const switchedOn = wasOf(serverId).difference(isOf(serverId));
      const switchedOff = isOf(serverId).difference(wasOf(serverId));
      const tools = switchedOff.union(theirsOf(serverId).difference(switchedOn));
      return tools.size > 0 ? [[serverId, [...tools]]] : [];
    }),
  );
}
