/**
 * A field can go while somebody types: its form has ended, its Bot was deleted elsewhere, a question came up by itself.
 * The next keys are still meant for that field. In the prompt, Enter would send the rest of a password to a Bot; on a
 * button, the space bar would press it. So they are dropped, until the user has paused for long enough to see what
 * happened, or has pressed something.
 *
 * A field that goes by what the user does, such as Enter or a click beside it, holds nothing up. Nor does a prompt that
 * another takes over.
 */
import { isComposingKey } from '../input/composingKey.ts';
import { isOfferedPress } from '../input/offeredChords.ts';
import { isEditableField } from '../input/textFields.ts';

const PAUSE_MS = 1500;
/** After Enter, a field may stand until its content is saved. What is typed meanwhile is for what comes next. */
const CLOSING_MS = 1000;

const PROMPT = '.tamb-prompt-field';
const DIALOG = '[role="dialog"], [role="alertdialog"]';
/** What is typed into a guest, such as a Bot's screen, never comes through this page. */
const GUEST = 'iframe.tamb-guest-page';
/** These are pressed, and nobody writes in them. */
const CHOICE =
  'input:is([type="checkbox"], [type="radio"], [type="range"], [type="file"], [type="button"], [type="submit"])';
const MODIFIERS = /^(Shift|Control|Alt|AltGraph|Meta|CapsLock|NumLock|Fn)$/;
const LEAVING = /^(Enter|Escape|F\d+)$/;
/** These keys lead away too, such as out of a menu's search, but write and press nothing wherever they arrive. */
const MOVING = /^(Tab|Arrow(Up|Down|Left|Right)|Home|End|Page(Up|Down))$/;

/** The prompt may replace its own field while somebody types, so the element around it counts instead. */
const fieldAt = (target: EventTarget | null): Element | null =>
  target instanceof Element && (isEditableField(target) || target.matches(GUEST)) && !target.matches(CHOICE)
    ? (target.closest(PROMPT) ?? target)
    : null;

const isGone = (field: Element) =>
  !field.isConnected ||
  field.matches(':disabled') ||
  field.closest('[inert], [aria-hidden="true"]') !== null ||
  !field.checkVisibility({ visibilityProperty: true });

interface StrayKeysParts {
  hasBot(id: string): boolean;
  /** Tells when the user has pressed a notification, or something in the tray. */
  onPressOutside(fn: () => void): void;
}

/** Belongs at the window's start, right after `catchStrayInput` and ahead of all others that listen for keys. */
export function dropStrayKeys({ hasBot, onPressOutside }: StrayKeysParts): void {
  /** Where the user writes, or is about to. */
  let field: Element | null = null;
  let dialog: Element | null = null;
  /** Whether the user has since done something that leads away from there. */
  let hasLeft = false;
  let entered: { field: Element | null; atMs: number } | undefined;
  /** When the field went, or the last stray key came. */
  let sinceMs = -Infinity;
  /** Whether the user has written there. Otherwise the app may only have opened the field on the way to the prompt. */
  let hasBegun = false;

  const take = (next: Element | null, begins: boolean) => {
    // Some controls keep a field that nobody sees.
    field = next && !isGone(next) ? next : null;
    dialog = field?.closest(DIALOG) ?? null;
    hasBegun = begins;
    hasLeft = false;
  };
  const isClosing = (nowMs: number) => entered?.field === field && nowMs - entered.atMs < CLOSING_MS;
  // The app itself moves the focus into the prompt, and on to another Bot's. Only typing shows that the user means it.
  const takeUnlessPrompt = (target: EventTarget | null, begins: boolean) => {
    const next = fieldAt(target);
    take(next?.matches(PROMPT) ? null : next, begins);
  };
  // What was written for a new Bot moves along when the Bot is created, and a notification leads to another chat. In
  // both cases, the user writes on.
  const isLedOn = (prompt: Element, next: Element | null) => {
    const botId = prompt.getAttribute('data-bot-id');
    return (next?.matches(PROMPT) || !prompt.isConnected) && (botId === null || hasBot(botId));
  };
  const isStray = (event: KeyboardEvent) => {
    if (!field || hasLeft || /^F\d/.test(event.key) || event.timeStamp - sinceMs > PAUSE_MS || !isGone(field))
      return false;
    const { activeElement } = document;
    // A complete code leads to the dialog's next step, which may be a button. Nothing typed there gets to a Bot.
    if (activeElement !== dialog && dialog?.contains(activeElement) && !dialog.querySelector(PROMPT))
      return false;
    const next = fieldAt(activeElement);
    if (field.matches(PROMPT) && isLedOn(field, next)) return false;
    // A step that leads on to the next field may take the focus there.
    return (!next || (next.matches(PROMPT) && hasBegun)) && !isOfferedPress(event);
  };

  addEventListener(
    'keydown',
    (event) => {
      const { key, ctrlKey, altKey, metaKey, target, timeStamp } = event;
      if (!event.isTrusted || MODIFIERS.test(key)) return;
      if (!isStray(event)) {
        if (key === 'Enter') entered = { field: fieldAt(target), atMs: timeStamp };
        const leadsAway = ctrlKey || altKey || metaKey || LEAVING.test(key) || MOVING.test(key);
        hasLeft = leadsAway || !fieldAt(target) || isClosing(timeStamp);
        return;
      }
      if (MOVING.test(key)) return;
      // Enter and Escape don't extend the wait: users who see nothing happen press them again.
      if (!LEAVING.test(key)) sinceMs = timeStamp;
      event.preventDefault();
      event.stopImmediatePropagation();
      // An input method writes into whatever has the focus, and can't be refused.
      if (!isComposingKey(event) || !(target instanceof HTMLElement)) return;
      target.blur();
      getSelection()?.removeAllRanges();
    },
    true,
  );
  // Input shows that the user still writes there, even after Shift+Enter or Control+V.
  addEventListener(
    'input',
    ({ target, timeStamp }) => {
      const next = fieldAt(target);
      if (next !== field || !isClosing(timeStamp)) take(next, true);
    },
    true,
  );
  for (const press of ['pointerdown', 'click'])
    addEventListener(press, ({ target }) => (hasLeft = !field?.contains(target as Node)), true);
  // When the page itself moves the focus after the field has gone, nobody has chosen to write there.
  addEventListener('focusin', ({ target }) => (!field || hasLeft) && takeUnlessPrompt(target, false), true);
  addEventListener(
    'focusout',
    ({ target, timeStamp }) => {
      // An editor that is taken down is no longer editable by now.
      if (field?.contains(target as Node)) sinceMs = timeStamp;
    },
    true,
  );
  // The user looks elsewhere for a while, perhaps for the password, or has gone into a frame.
  addEventListener(
    'blur',
    ({ target }) => target === window && takeUnlessPrompt(document.activeElement, true),
    true,
  );
  addEventListener('focus', ({ target, timeStamp }) => target === window && (sinceMs = timeStamp), true);
  onPressOutside(() => (hasLeft = true));
}
