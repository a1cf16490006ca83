import type { ToolPermissionLevel } from '../../../foundation/model/connectors/toolPermissions.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import {
  isStricter,
  levelOfTool,
  oldNamesOf,
  type RenamedTools,
  type ServerToolRules,
} from './renamedTools.ts';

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

/** Switches one tool, and leaves every other tool as it is, including those that share an old name with it. */
export function toggleToolInServerRules({
  disabled,
  toolName,
  tools,
  renamed,
  stampsReachedToolRules,
}: ToolToggle): ServerToolRules {
  const rules = { disabled, tools };
  const oldNames = oldNamesOf(toolName, renamed);
  const isOffByOldName = levelOfTool(oldNames, rules) === 'blocked';
  const isOff = disabled.includes(toolName) || isOffByOldName;

  if (!isOff) {
    const bound = stampsReachedToolRules && tools && Object.hasOwn(tools, toolName) ? [toolName] : [];
    return { disabled: [...new Set([...disabled, toolName])], tools: without(tools, bound) };
  }
  if (!isOffByOldName || !renamed) return { disabled: disabled.filter((name) => name !== toolName), tools };

  const cleared = [toolName, ...oldNames];
  const kept = Object.entries(neighboursOf(oldNames, { renamed, rules, chosen: [toolName] }));
  const stillOff = kept.filter(([, level]) => level === 'blocked').map(([name]) => name);
  const explicit = kept.filter(([, level]) => level !== 'blocked');
  return {
    disabled: [...new Set([...disabled.filter((name) => !cleared.includes(name)), ...stillOff])],
    tools: unlessEqual(tools, { ...without(tools, cleared), ...Object.fromEntries(explicit) }),
  };
}

/**
 * The levels of the other tools that share old names with the chosen ones. Once the old names are cleared, nothing else
 * records these levels.
 */
const neighboursOf = (
  oldNames: readonly string[],
  { renamed, rules, chosen }: { renamed: RenamedTools; rules: ServerToolRules; chosen: readonly string[] },
): Levels =>
  Object.fromEntries(
    oldNames
      .flatMap((old) => namesReachedBy(old, renamed))
      .filter((name) => !chosen.includes(name))
      .flatMap((name) => {
        const level = levelOfTool([name, ...oldNamesOf(name, renamed)], rules);
        return level ? [[name, level]] : [];
      }),
  );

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

/**
 * What is stored under a tool's old names holds for it too, and the strictest wins. So old names that would outdo the
 * user's choice are cleared, and every other tool that they reached keeps its present level.
 */
export function withOldNamesCleared(
  change: Levels,
  rules: ServerToolRules,
  renamed: RenamedTools | undefined,
): Levels {
  if (!renamed) return change;
  const cleared = Object.entries(change).flatMap(([toolName, chosen]) =>
    oldNamesOf(toolName, renamed).filter((old) => {
      const level = levelOfTool([old], rules);
      return level !== undefined && (chosen === 'auto_review' || isStricter(level, chosen));
    }),
  );
  return {
    ...Object.fromEntries(cleared.map((old) => [old, 'auto_review' as const])),
    ...neighboursOf(cleared, { renamed, rules, chosen: Object.keys(change) }),
    ...change,
  };
}
