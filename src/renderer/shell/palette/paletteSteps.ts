import { useMemo, useState } from 'react';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { PaletteCommand } from '../../client/paletteCommand.ts';
import { text } from './messages.ts';

/** One level of the palette. */
export interface PaletteStep
  extends Pick<PaletteCommand, 'group' | 'emptyLabel' | 'emptyHint' | 'resolveChildren'> {
  id: string;
  title?: string;
  commands: readonly PaletteCommand[];
}

export const ROOT_STEP_ID = 'root';

/** Follows the path as far as its commands still have submenus. */
export function resolvePaletteStep(
  root: PaletteStep,
  path: readonly string[],
): { step: PaletteStep; depth: number } {
  let step = root;
  for (const [depth, id] of path.entries()) {
    const command = step.commands.find((other) => other.id === id && other.children);
    if (!command?.children) return { step, depth };
    const { placeholder, label, children, emptyLabel, emptyHint, resolveChildren } = command;
    const group = step.group ?? command.group;
    step = {
      id: `submenu:${id}`,
      group,
      title: placeholder ?? label,
      commands: children,
      emptyLabel,
      emptyHint,
      resolveChildren,
    };
  }
  return { step, depth: path.length };
}

export function usePaletteSteps(root: PaletteStep) {
  const [path, setPath] = useState<readonly string[]>([]);
  const { step, depth } = useMemo(() => resolvePaletteStep(root, path), [root, path]);
  return {
    currentStep: step,
    canGoBack: depth > 0,
    enter: (command: PaletteCommand) => setPath([...path.slice(0, depth), command.id]),
    pop: () => setPath(path.slice(0, Math.max(0, depth - 1))),
    reset: () => setPath([]),
  };
}

export type PaletteTab = { id: string; label: string } & (
  | { admits: 'everything' }
  | { admits: 'grouped-commands' | 'declared-folders'; group: string | undefined }
);

/** The palette's tabs. Only developers see more than the first. */
export function paletteTabsOf(
  { say }: Texts,
  commands: readonly PaletteCommand[],
): [PaletteTab, ...PaletteTab[]] {
  const folders = commands.flatMap(({ rootTab, label, group }): PaletteTab[] =>
    rootTab ? [{ id: rootTab, label: label.replace(/…$/, ''), group, admits: 'declared-folders' }] : [],
  );
  const developer: PaletteTab = {
    id: 'developer',
    label: say(text.developer),
    group: 'developer',
    admits: 'grouped-commands',
  };
  return [
    { id: 'all', label: say(text.all), admits: 'everything' },
    ...(folders.length > 0 ? [developer] : []),
    ...folders,
  ];
}

export function paletteTabStep(
  { say }: Texts,
  tab: PaletteTab,
  commands: readonly PaletteCommand[],
): PaletteStep {
  const emptyLabel = say(text.nothingFound);
  if (tab.admits === 'everything') return { id: ROOT_STEP_ID, commands, emptyLabel };
  const admitted =
    tab.admits === 'grouped-commands'
      ? commands.filter(({ group }) => group === tab.group)
      : commands.flatMap(({ rootTab, children = [] }) => (rootTab === tab.id ? children : []));
  return { id: `tab:${tab.id}`, group: tab.group, commands: admitted, emptyLabel };
}
