import { VISUALIZATION_RUNTIMES } from '../foundation/frames/visualizationFrame.ts';
import { type Checked, listOf, oneOf, optional, passes, record, satisfying } from './checks/checks.ts';
import type { SendMessageEntry } from './transcriptEntry.ts';

/** Far more than a chart with its data needs. */
const MOST_CHARACTERS = 2_000_000;

const anyText = satisfying((value): value is string => typeof value === 'string');
const markup = satisfying(
  (value): value is string => typeof value === 'string' && value.length <= MOST_CHARACTERS,
);
const visualization = record({
  title: anyText,
  summary: anyText,
  /** Channel of another service in which the Bot has also posted it. */
  channel: optional(anyText),
  fragment: record({ html: markup, runtimes: listOf(oneOf(VISUALIZATION_RUNTIMES), 0, 2) }),
});

/** A chart or a scene that a Bot has drawn, as markup and scripts. */
export type Visualization = Checked<typeof visualization>;

export const visualizationOf = ({ message }: SendMessageEntry): Visualization | null =>
  message.type === 'visualization' && passes(visualization, message) ? message : null;
