import { createActivationGate } from '../../../foundation/page/activationGate.ts';
import { shortcutKeyOf } from '../../../foundation/shortcutKey.ts';
import { focusAgain } from './focusAgain.ts';
import { focusedTextField, isTextField, isWriting } from '../input/isWriting.ts';
import { isWritingKey } from '../input/writingKey.ts';

const PRESSED = `a, button, select, summary, label, input:is([type="checkbox"], [type="radio"], [type="range"]),
  [role="button"], [role="checkbox"], [role="radio"], [role="switch"], [role="tab"]`;
const LAYER = '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]';
/** The button of an open menu, and one that waits for the keys of a shortcut. */
const HAS_OWN_KEYS = '[aria-haspopup][aria-expanded="true"], [data-recording]';
const MOVING = /^(Tab|Arrow)/;
/** It always holds something. Whoever has only pressed there, and then a button, writes to the Bot. */
const DOCUMENT = '.tamb-document';
/** What stands there is the user's own, also when it was begun before a restart. */
const PROMPT = '.tamb-prompt-field *';
/** No letter is for them. At the list that was pressed, it chooses, and Enter then opens that in place of buying. */
const FIGURES = '[inputmode="decimal"], [inputmode="numeric"]';

interface Writing {
  field: HTMLElement;
  /** The dialog or page around it. An opened file takes the prompt along, and has its own blank. */
  home: Element | null;
  text: string | null;
  /** Gives the field its focus back, with the caret where it was. */
  enter(): void;
}

const textIn = (field: HTMLElement) => (field as HTMLInputElement).value ?? field.textContent;

/** Control+V, with Shift for the words alone, or Shift+Insert. */
const isPaste = (event: KeyboardEvent) =>
  event.ctrlKey === event.metaKey
    ? event.shiftKey && event.key === 'Insert'
    : !event.altKey && shortcutKeyOf(event) === 'v';

/** What a press has opened has its own keys and presses, until it begins to fade out. */
function isOver({ field, home }: Writing, focused: Element | null): boolean {
  const layer = focused?.closest(LAYER);
  const isBelow = !layer?.contains(field) || field.closest(LAYER) !== home;
  return (
    focused?.matches(HAS_OWN_KEYS) === true || (layer != null && isBelow && !layer.closest('[data-closed]'))
  );
}

/**
 * Whoever presses a control by pointer amid writing writes on where they were, also once a menu that it opened has closed.
 * Else the next blank would press the control again, and the next letter go into the prompt. All other keys are for the
 * control: in the field, Enter would send, submit or buy.
 */
export function writeOnAfterPresses(): () => void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  let left: Writing | null = null;
  /** What stood in each field as it was first entered, such as a Bot's draft of an email. */
  const found = new WeakMap<Element, string | null>();
  /** What was written and left. A form keeps it, and has a new field for it when it opens again. */
  const written = new Set<string | null>();
  const gate = createActivationGate();
  const stopWatching = gate.watch(document);

  const isBegun = (field: HTMLElement) => field.matches(PROMPT) || textIn(field) !== found.get(field);
  const onFocusIn = ({ target }: FocusEvent) => {
    if (!isTextField(target) || found.has(target)) return;
    const text = textIn(target);
    found.set(target, written.has(text) ? null : text);
  };
  const onFocusOut = ({ target }: FocusEvent) => {
    // Whole documents would pile up here.
    if (isTextField(target) && !target.isContentEditable && isBegun(target)) written.add(textIn(target));
  };
  const onPointerDown = ({ target }: PointerEvent) => {
    const control = target instanceof Element && !isTextField(target) ? target.closest(PRESSED) : null;
    const field = isWriting() ? focusedTextField() : null;
    if (control && field)
      left =
        isBegun(field) && !field.contains(control) && !field.matches(DOCUMENT)
          ? { field, home: field.closest(LAYER), text: textIn(field), enter: focusAgain(field) }
          : null;
    // Who looked at another program, maybe for the rest of a password, comes back by a press anywhere.
    else if (!control && left && gate.allows() && !isOver(left, document.activeElement)) left = null;
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, target } = event;
    if (!left || !(target instanceof Element) || isOver(left, target)) return;
    // A list in which nothing is chosen yet: its frame has the focus, not one of its rows.
    if (target.matches('[role="presentation"][data-open]')) return;
    const { field, text, enter } = left;
    // What the press has changed, such as a chosen amount, isn't half written.
    const isElsewhere = isTextField(target) && !target.closest('[data-closed]');
    if (isElsewhere || MOVING.test(key) || textIn(field) !== text) left = null;
    if (isWritingKey(event) && /\p{L}/u.test(key) && field.matches(FIGURES)) left = null;
    if (!left || !(isWritingKey(event) || isPaste(event))) return;
    enter();
    // While what was opened still fades out, the field may be out of reach.
    if (document.activeElement !== field) return;
    left = null;
    event.stopImmediatePropagation();
    if (key !== ' ') return;
    // The control would take the blank for a press that is never let go, and look so.
    event.preventDefault();
    document.execCommand('insertText', false, key);
  };
  // After the gate, which listens there too.
  document.addEventListener('pointerdown', onPointerDown, options);
  addEventListener('focusin', onFocusIn, options);
  addEventListener('focusout', onFocusOut, options);
  addEventListener('keydown', onKeyDown, options);
  return () => {
    stopWatching();
    ended.abort();
  };
}
