import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import {
  answerPartsOf,
  type Widget,
  widgetOf,
  widgetQuestionState,
} from '../../../client/entries/widgetState.ts';
import { proseMeasures } from '../../markdown/proseMeasures.ts';
import { countLinesByColumns, FULL_COLUMNS } from './columns.ts';
import { estimateMarkdownHeight } from './markdown.ts';

// LATER(questions): the plane estimates by these once the card `send-message/widget` is drawn; match the sizes to it.
const { linePx, rulePx } = proseMeasures;
const CARD_PADDING_PX = 24;
const QUESTION_PADDING_PX = 14;
const OPTIONS_GAP_PX = 12;
const OPTION_PX = 40;
const FREE_ANSWER_PX = 42;
/** The button that sends several choices. */
const SEND_BAR_PX = 44;

const stackedHeight = (rows: readonly number[]) =>
  rows.reduce((total, px) => total + px, 0) + rulePx * Math.max(0, rows.length - 1);

const optionRowsOf = ({ options }: Widget) =>
  options.map(({ description }) => OPTION_PX + (description ? linePx : 0));

const answerRowsOf = ({ multiSelect }: Widget, answer: string) =>
  (multiSelect ? answerPartsOf(answer) : [answer]).map(() => OPTION_PX);

/** The compact card, whose prompt and help take a line each. Null for what shows no question. */
export function widgetCardHeight(entry: SendMessageEntry): number | null {
  const widget = widgetOf(entry);
  if (!widget) return null;
  const state = widgetQuestionState(entry);
  const headerPx = CARD_PADDING_PX + linePx;
  if (state.kind === 'question') return QUESTION_PADDING_PX + estimateMarkdownHeight(state.prompt);
  if (state.kind === 'dismissed') return headerPx;
  if (state.kind === 'resolved')
    return headerPx + OPTIONS_GAP_PX + stackedHeight(answerRowsOf(widget, state.answer));
  if (widget.options.length === 0) return null;
  const extrasPx = (widget.helpText ? linePx : 0) + (widget.allowCustom ? FREE_ANSWER_PX : 0);
  return headerPx + OPTIONS_GAP_PX + stackedHeight(optionRowsOf(widget)) + extrasPx;
}

/** The full card, with its whole header. Null also once only the question's line is left. */
// LATER(commerce): a widget that confirms an order has a layout of its own.
export function widgetOptionsHeight(entry: SendMessageEntry, isDismissedLocally = false): number | null {
  const widget = widgetOf(entry);
  const state = widgetQuestionState(entry, null, isDismissedLocally);
  if (!widget || state.kind === 'question') return null;
  const { prompt, helpText, multiSelect, allowCustom } = widget;
  const subtitleLines = (helpText ? countLinesByColumns(helpText, FULL_COLUMNS) : 0) + (multiSelect ? 1 : 0);
  const headerPx = CARD_PADDING_PX + estimateMarkdownHeight(prompt) + linePx * subtitleLines + OPTIONS_GAP_PX;
  if (state.kind === 'resolved') return headerPx + stackedHeight(answerRowsOf(widget, state.answer));
  const options = optionRowsOf(widget);
  if (state.kind === 'dismissed') return headerPx + stackedHeight(options);
  if (options.length === 0) return null;
  return (
    headerPx +
    (multiSelect ? SEND_BAR_PX : 0) +
    stackedHeight(allowCustom ? [...options, OPTION_PX] : options)
  );
}
