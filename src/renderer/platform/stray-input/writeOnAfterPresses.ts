import { createActivationGate } from '../../../foundation/page/activationGate.ts';
import { shortcutKeyOf } from '../../../foundation/shortcutKey.ts';
import { rememberFocus } from './rememberFocus.ts';
import { focusedTextField, isTextField, hasBegunTyping } from '../input/textFields.ts';
import { isCharacterKey } from '../input/characterKey.ts';

const PRESSED = `a, button, select, summary, label, input:is([type="checkbox"], [type="radio"], [type="range"]),
  [role="button"], [role="checkbox"], [role="radio"], [role="switch"], [role="tab"]`;
/** The frame of a list has the focus while nothing in the list is chosen. */
const LAYER =
  '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"], [role="presentation"][data-open]';
/** The button of an open menu, and one that waits for the keys of a shortcut. */
const HAS_OWN_KEYS = '[aria-haspopup][aria-expanded="true"], [data-recording]';
const MOVING = /^(Tab|Arrow)/;
/** After a pause this long, the user has seen that the field is out of reach, and means the control. */
const PAUSE_MS = 1500;
/** A user who changes a word there, and then presses "Show the conversation", wants to write to the Bot. */
const DOCUMENT = '.tamb-document';
/** What stands there is the user's own, also when it was begun before a restart. */
const PROMPT = '.tamb-prompt-field *';
/**
 * Letters aren't meant for these fields. In a list that was pressed, a letter chooses an option, and Enter then opens
 * the list instead of buying.
 */
const FIGURES = '[inputmode="decimal"], [inputmode="numeric"]';

interface Writing {
  field: HTMLElement;
  /** The dialog or page around it. An opened file takes the prompt along, but uses the space bar itself. */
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
function isOver({ home }: Writing, focused: Element | null): boolean {
  const layer = focused?.closest(LAYER);
  return (
    focused?.matches(HAS_OWN_KEYS) === true ||
    (layer != null && layer !== home && !layer.closest('[data-closed]'))
  );
}

/**
 * A user who presses a control with the pointer while writing goes on writing where they were, even once a menu that it
 * opened has closed. Otherwise the next space would press the control again, and the next letter would go into the
 * prompt. All other keys are for the control: in the field, Enter would send, submit or buy.
 */
export function writeOnAfterPresses(): () => void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  let left: Writing | null = null;
  /** When the user left the field, or last tried in vain to write on. */
  let sinceMs = 0;
  /** Where the user has typed last. What merely stands in a field, such as a Bot's draft of an email, isn't half written. */
  let begun: HTMLElement | null = null;
  const gate = createActivationGate();
  const stopWatching = gate.watch(document);

  const onInput = ({ target }: Event) => {
    // Checkboxes and lists report a choice by the same event.
    if (isTextField(target)) begun = target;
  };
  const onPointerDown = ({ target, timeStamp }: PointerEvent) => {
    if (!left?.field.isConnected) left = null;
    const control = target instanceof Element && !isTextField(target) ? target.closest(PRESSED) : null;
    const field = hasBegunTyping() ? focusedTextField() : null;
    if (control && field) {
      sinceMs = timeStamp;
      const home = field.closest(LAYER);
      // Where no Bot can be written to, a form may have kept the words since it was last open.
      const isBegun = field === begun || field.matches(PROMPT) || !(home ?? document).querySelector(PROMPT);
      left =
        isBegun && !field.contains(control) && !field.matches(DOCUMENT)
          ? { field, home, text: textIn(field), enter: rememberFocus(field) }
          : null;
    }
    // A press that only brings the window back doesn't count: the user may have looked up the rest of a password in
    // another program.
    if (!control && left && gate.allows() && !isOver(left, document.activeElement)) left = null;
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, target, timeStamp } = event;
    if (!left || !(target instanceof Element)) return;
    const { field, text, enter } = left;
    // A dialog that closes with its field in it leads back to the dialog below.
    if (field.isConnected && isOver(left, target)) return;
    // A field that the press has changed, such as to a chosen amount, isn't half written.
    const isElsewhere = isTextField(target) && !target.closest('[data-closed]');
    if (isElsewhere || MOVING.test(key) || textIn(field) !== text) left = null;
    if (isCharacterKey(event) && /\p{L}/u.test(key) && field.matches(FIGURES)) left = null;
    if (!left || !(isCharacterKey(event) || isPaste(event))) return;
    enter();
    // The press took the field away, as "Back" does, or the field comes back once what was opened has faded out. A
    // typed space would press the control again.
    if (document.activeElement !== field) {
      if (key !== ' ') sinceMs = timeStamp;
      if (key !== ' ' || timeStamp - sinceMs > PAUSE_MS) return;
      event.preventDefault();
      return event.stopImmediatePropagation();
    }
    left = null;
    event.stopImmediatePropagation();
    if (key !== ' ') return;
    // The control would take the space for a press that never ends, and look pressed.
    event.preventDefault();
    document.execCommand('insertText', false, key);
  };
  // After the gate, which listens there too.
  document.addEventListener('pointerdown', onPointerDown, options);
  addEventListener('input', onInput, options);
  addEventListener('keydown', onKeyDown, options);
  return () => {
    stopWatching();
    ended.abort();
  };
}
