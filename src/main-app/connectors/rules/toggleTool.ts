import type { ToolPermissionLevel } from '../../../foundation/model/connectors/toolPermissions.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { levelOfTool, oldNamesOf, type RenamedTools, type ServerToolRules } from './renamedTools.ts';

type Levels = Readonly<Record<string, ToolPermissionLevel>>;

export interface ToolToggle extends ServerToolRules {
  toolName: string;
  /** The tools that its server has renamed, if any. */
  renamed: RenamedTools | undefined;
  /** Whether a tool is also ruled by those old ones that were split in two. */
  stampsReachedToolRules: boolean;
}

const namesReachedBy = (old: string, { renamedTo, standIns = {} }: RenamedTools): string[] =>
  [renamedTo[old], standIns[old]].filter((name) => name !== undefined);

/** Switches one tool, and leaves each other tool as it is, also those that share an old name with it. */
export function toggleToolInServerRules({
  disabled,
  toolName,
  tools,
  renamed,
  stampsReachedToolRules,
}: ToolToggle): ServerToolRules {
  const rules = { disabled, tools };
  const oldNames = oldNamesOf(toolName, renamed).filter(
    (old) => stampsReachedToolRules || renamed?.renamedTo[old] === toolName,
  );
  const isOffByOldName = levelOfTool(oldNames, rules) === 'blocked';
  const isOff = disabled.includes(toolName) || isOffByOldName;

  if (!isOff) {
    const bound = stampsReachedToolRules && tools && Object.hasOwn(tools, toolName) ? [toolName] : [];
    return { disabled: [...new Set([...disabled, toolName])], tools: without(tools, bound) };
  }
  if (!isOffByOldName || !renamed) return { disabled: disabled.filter((name) => name !== toolName), tools };

  const cleared = [toolName, ...oldNames];
  const siblings = new Set(oldNames.flatMap((old) => namesReachedBy(old, renamed)));
  siblings.delete(toolName);
  const kept = [...siblings].flatMap((name) => {
    const level = levelOfTool([name, ...oldNamesOf(name, renamed)], rules);
    return level ? [{ name, level }] : [];
  });
  const stillOff = kept.filter(({ level }) => level === 'blocked').map(({ name }) => name);
  const explicit = kept.filter(({ level }) => level !== 'blocked').map(({ name, level }) => [name, level]);
  return {
    disabled: [...new Set([...disabled.filter((name) => !cleared.includes(name)), ...stillOff])],
    tools: unlessEqual(tools, { ...without(tools, cleared), ...Object.fromEntries(explicit) }),
  };
}

const without = (tools: Levels | undefined, names: readonly string[]): Levels | undefined =>
  unlessEqual(
    tools,
    Object.fromEntries(Object.entries(tools ?? {}).filter(([name]) => !names.includes(name))),
  );

/** The very record that was given, if nothing in it has changed. */
function unlessEqual(before: Levels | undefined, after: Levels): Levels | undefined {
  if (before && areJsonValuesEqual(before, after)) return before;
  return Object.keys(after).length > 0 ? after : undefined;
}

/** A tool that the user allows again may be off by an old name of it, which then has to go as well. */
export function withOldNamesCleared(
  change: Levels,
  rules: ServerToolRules,
  server: Pick<ToolToggle, 'renamed' | 'stampsReachedToolRules'>,
): Levels {
  const next = new Map(Object.entries(change));
  for (const [toolName, level] of Object.entries(change)) {
    const oldNames = oldNamesOf(toolName, server.renamed);
    if (level === 'blocked' || levelOfTool(oldNames, rules) !== 'blocked') continue;
    const after = toggleToolInServerRules({ ...rules, ...server, toolName });
    for (const old of oldNames) next.set(old, 'auto_review');
    for (const name of after.disabled) if (!rules.disabled.includes(name)) next.set(name, 'blocked');
    for (const [name, kept] of Object.entries(after.tools ?? {}))
      if (rules.tools?.[name] !== kept) next.set(name, kept);
    next.set(toolName, level);
  }
  return Object.fromEntries(next);
}
