import type { FeatureFlagPanel } from '../../../contracts/host/experiments.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { PaletteCommand } from '../../client/paletteCommand.ts';
import { text } from './messages.ts';
import {
  clearAllCommand,
  clearCommand,
  consoleCommand,
  inPanelOrder,
  OVERRIDDEN_WORDS,
  type PanelHandlers,
  panelCommand,
  refreshCommand,
  submenu,
} from './overrideCommands.ts';

export interface FeatureFlagHandlers extends PanelHandlers {
  setOverride(name: string, value: boolean): void;
  clearOverride(name: string): void;
  setAllToBundled(): void;
}

type Gate = FeatureFlagPanel['items'][number];

const ID = 'feature-flags';
const isOverridden = (gate: Gate) => gate.override !== null;

export function featureFlagsCommand(
  panel: FeatureFlagPanel,
  handlers: FeatureFlagHandlers,
  texts: Texts,
): PaletteCommand {
  const { say } = texts;
  const count = panel.items.filter(isOverridden).length;
  return panelCommand(
    {
      id: ID,
      label: say(text.featureFlags),
      icon: 'flag',
      keywords: ['feature', 'flags', 'statsig', 'gates', 'overrides', 'experiments', 'dev'],
      children: [
        ...inPanelOrder(panel.items, isOverridden).map((gate) =>
          gateCommand(gate, panel.isLive, handlers, texts),
        ),
        refreshCommand(ID, say(text.refreshFlags), handlers),
        {
          id: `${ID}:set-all-bundled`,
          label: say(text.setAllBundled),
          icon: 'package-zipper',
          keywords: ['set', 'all', 'bundled', 'default', 'reset'],
          run: handlers.setAllToBundled,
        },
        ...(count > 0 ? [clearAllCommand(ID, say(text.clearAllFlags, { count }), handlers)] : []),
      ],
    },
    texts,
  );
}

function gateCommand(
  gate: Gate,
  isLive: boolean,
  handlers: FeatureFlagHandlers,
  texts: Texts,
): PaletteCommand {
  const { say } = texts;
  const { name, value, defaultValue } = gate;
  const id = `feature-flag:${name}`;
  const wordOf = (isOn: boolean) => (isOn ? 'on' : 'off');
  const choice = (isOn: boolean): PaletteCommand => ({
    id: `${id}:${wordOf(isOn)}`,
    label: say(text[wordOf(isOn)]),
    icon: isOn ? 'check' : 'x',
    keywords: [
      isOn ? 'enable' : 'disable',
      wordOf(isOn),
      String(isOn),
      'override',
      ...(defaultValue === isOn ? ['default'] : []),
    ],
    ...(defaultValue === isOn && { detail: say(text.default) }),
    isActive: value === isOn,
    run: () => handlers.setOverride(name, isOn),
  });
  const state = say(text[wordOf(value)]);
  return submenu({
    id,
    label: name,
    icon: isOverridden(gate) ? 'pencil' : value ? 'check-circle' : 'circle',
    detail: isOverridden(gate) ? say(text.overridden, { value: state }) : state,
    keywords: [wordOf(value), ...(isOverridden(gate) ? OVERRIDDEN_WORDS : []), isLive ? 'live' : 'bundled'],
    children: [
      choice(true),
      choice(false),
      ...(isOverridden(gate) ? [clearCommand(id, texts, () => handlers.clearOverride(name))] : []),
      consoleCommand(id, `gates/${encodeURIComponent(name)}`, texts, handlers),
    ],
  });
}
