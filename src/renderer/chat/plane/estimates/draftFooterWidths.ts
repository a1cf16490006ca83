import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { FontSpec } from '../../../platform/text/textWidth.ts';
import { draftButtons } from '../../answers/messages.ts';
import type { PlaneFace } from '../planeTypography.ts';
import type { TextMeasurer } from './textMeasurer.ts';

// What surrounds a label, as `Button.css` and the select's style sheet draw it.
const BUTTON_PX = 24;
/** Padding, gap and arrow, less what stands out beyond the card's inset. */
const SELECT_PX = 32;

/** Widths of the controls at the foot of a draft's card, in the page's language. */
export type DraftFooterWidths = Record<keyof typeof draftButtons, number>;

export function draftFooterWidths(
  { textWidth }: Pick<TextMeasurer, 'textWidth'>,
  faces: Record<PlaneFace, FontSpec>,
  { say }: Pick<Texts, 'say'>,
): DraftFooterWidths {
  const button = (label: MessageId) => BUTTON_PX + textWidth(say(label), faces.button);
  const select = (label: MessageId) => SELECT_PX + textWidth(say(label), faces.cell);
  return {
    send: button(draftButtons.send),
    sendMessage: button(draftButtons.sendMessage),
    discard: button(draftButtons.discard),
    needsApproval: select(draftButtons.needsApproval),
    disableDrafts: select(draftButtons.disableDrafts),
  };
}
