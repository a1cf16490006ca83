import { type RuleProposal, ruleProposalOf } from '../../../../card-formats/ruleProposal.ts';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { answerPartsOf, widgetOf, widgetQuestionState } from '../../../client/entries/widgetState.ts';
import { orderOf } from '../../cards/order-outcomes/receipts.ts';
import { orderCardHeight } from '../../cards/order-outcomes/orderCardHeights.ts';
import { countLinesByColumns, FULL_COLUMNS } from './columns.ts';

// Sizes as in `agent-requests/widget/widget.css`.
const FRAME_PX = 28;
const PROMPT_LINE_PX = 22;
const SMALL_LINE_PX = 18;
const OPTION_PX = 36;
const FOOTER_PX = 44;
const NOTE_PX = 30;

const linesOf = (text = '') => (text ? countLinesByColumns(text, FULL_COLUMNS) : 0);

/** All steps are as high as the highest, and each has an option for every rule and one for none. */
function proposalHeight({ steps }: RuleProposal, isOpen: boolean): number {
  if (!isOpen) return OPTION_PX * steps.length;
  const stepHeights = steps.map(({ prompt, options }) =>
    options.reduce(
      (px, { change, description }) =>
        px + OPTION_PX + SMALL_LINE_PX * (linesOf(description) + linesOf(change.replaces)),
      OPTION_PX + (prompt ? OPTION_PX : 0),
    ),
  );
  return Math.max(...stepHeights) + (steps.length > 1 ? FOOTER_PX : 0);
}

/** The card of a question. Null for other entries, and once only the question's line is left. */
export function widgetCardHeight(entry: SendMessageEntry, canAnswer: boolean): number | null {
  const order = orderOf(entry);
  if (order?.isWhole) return orderCardHeight(order, entry);
  const widget = widgetOf(entry);
  const state = widgetQuestionState(entry);
  if (!widget || state.kind === 'question') return null;
  const { prompt, helpText, options, multiSelect, allowCustom } = widget;
  const headerPx = FRAME_PX + PROMPT_LINE_PX * linesOf(prompt) + SMALL_LINE_PX * linesOf(helpText);
  const proposal = ruleProposalOf(entry);
  if (proposal && proposal !== 'unreadable')
    return headerPx + proposalHeight(proposal, state.kind === 'card' && canAnswer && !entry.widgetSkipped);
  const hintPx = multiSelect ? SMALL_LINE_PX : 0;
  if (state.kind === 'resolved')
    return headerPx + hintPx + OPTION_PX * (multiSelect ? answerPartsOf(state.answer).length : 1);
  const optionsPx = options.reduce(
    (px, { description }) => px + OPTION_PX + SMALL_LINE_PX * linesOf(description),
    0,
  );
  if (state.kind === 'dismissed') return headerPx + hintPx + optionsPx;
  if (options.length === 0) return 0;
  if (!canAnswer || entry.widgetSkipped) return headerPx + optionsPx + NOTE_PX;
  return headerPx + hintPx + optionsPx + (allowCustom ? OPTION_PX : 0) + (multiSelect ? FOOTER_PX : 0);
}
