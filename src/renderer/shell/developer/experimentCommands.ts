import type { ExperimentParam, ExperimentsPanel } from '../../../contracts/host/experiments.ts';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { isJsonValue, type JsonValue } from '../../../foundation/validate/json.ts';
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

export interface ExperimentHandlers extends PanelHandlers {
  setOverride(override: { experiment: string; param: string; value: JsonValue }): void;
  clearOverride(override: { experiment: string; param: string }): void;
  clearExperimentOverrides(experiment: string): void;
}

type Experiment = ExperimentsPanel['items'][number];

const ID = 'experiments';
const hasOverride = (param: ExperimentParam) => param.override !== undefined;
const isOverridden = (experiment: Experiment) => experiment.params.some(hasOverride);

export function experimentsCommand(
  panel: ExperimentsPanel,
  handlers: ExperimentHandlers,
  texts: Texts,
): PaletteCommand {
  const { say } = texts;
  const count = panel.items.filter(isOverridden).length;
  return panelCommand(
    {
      id: ID,
      label: say(text.experiments),
      icon: 'beaker',
      keywords: ['experiments', 'statsig', 'params', 'overrides', 'dev'],
      children: [
        ...inPanelOrder(panel.items, isOverridden).map((item) => experimentCommand(item, handlers, texts)),
        refreshCommand(ID, say(text.refreshExperiments), handlers),
        ...(count > 0 ? [clearAllCommand(ID, say(text.clearAllExperiments, { count }), handlers)] : []),
      ],
    },
    texts,
  );
}

function experimentCommand(
  experiment: Experiment,
  handlers: ExperimentHandlers,
  texts: Texts,
): PaletteCommand {
  const { name, groupName, params } = experiment;
  const id = `experiment:${name}`;
  const isChanged = isOverridden(experiment);
  const group = groupName || texts.say(text.noGroup);
  const clear: PaletteCommand = {
    ...clearCommand(id, texts, () => handlers.clearExperimentOverrides(name)),
    label: texts.say(text.clearOverrides),
    keywords: ['clear', 'remove', 'reset', 'overrides'],
  };
  return submenu({
    id,
    label: name,
    icon: isChanged ? 'pencil' : 'beaker',
    keywords: [
      ...params.map((param) => param.name),
      ...(isChanged ? OVERRIDDEN_WORDS : []),
      ...(groupName ? [groupName] : []),
    ],
    detail: isChanged ? texts.say(text.overridden, { value: group }) : group,
    children: [
      ...params.map((param) => paramCommand(name, param, handlers, texts)),
      ...(isChanged ? [clear] : []),
      consoleCommand(id, `experiments/${encodeURIComponent(name)}`, texts, handlers),
    ],
  });
}

function paramCommand(
  experiment: string,
  param: ExperimentParam,
  handlers: ExperimentHandlers,
  texts: Texts,
): PaletteCommand {
  const { say } = texts;
  const id = `experiment:${experiment}:${param.name}`;
  const place = { experiment, param: param.name };
  const current = JSON.stringify(param.value);
  const setting = (value: JsonValue) => ({
    keywords: [],
    run: () => handlers.setOverride({ ...place, value }),
  });

  function choicesFor(typed: string): PaletteCommand[] {
    const read = attemptSync((): unknown => JSON.parse(typed));
    if (read.ok && isJsonValue(read.value))
      return [
        {
          id: `${id}:set`,
          label: say(text.setTo, { value: JSON.stringify(read.value) }),
          icon: 'pencil',
          ...setting(read.value),
        },
      ];
    return (typeof param.defaultValue === 'boolean' ? [true, false] : []).map((value) => ({
      id: `${id}:${value}`,
      label: String(value),
      icon: value ? 'check' : 'x',
      isActive: param.value === value,
      ...setting(value),
    }));
  }
  return submenu({
    id,
    label: param.name,
    icon: hasOverride(param) ? 'pencil' : 'circle',
    keywords: hasOverride(param) ? OVERRIDDEN_WORDS : [],
    detail: hasOverride(param) ? say(text.overridden, { value: current }) : current,
    placeholder: say(text.valueFor, { name: param.name }),
    emptyLabel: say(text.typeValue),
    emptyHint: say(text.current, { value: current }),
    resolveChildren: (typed) => [
      ...choicesFor(typed),
      ...(hasOverride(param) ? [clearCommand(id, texts, () => handlers.clearOverride(place))] : []),
    ],
  });
}
