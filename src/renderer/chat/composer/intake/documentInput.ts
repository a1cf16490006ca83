import { isCommandKey } from '../../../platform/input/commandKey.ts';
import { isEditableField } from '../../../platform/input/textFields.ts';
import { isKitLayerOpen } from '../../../platform/overlays/openSurfaces.ts';
import { isCharacterKey } from '../../../platform/input/characterKey.ts';
import { stageMarkers } from '../../stage/markers.ts';
import type { PromptEditorHandle } from '../editor/editorOptions.ts';
import { pastedFilesOf } from './pastedFiles.ts';

const ACTIVATED_BY_SPACE =
  'button, summary, video, audio, [role="button"], [role="checkbox"], [role="radio"], [role="switch"], [role="tab"], [role="option"], [role="treeitem"]';

/**
 * Controls that belong to a field, such as a password's eye or a calling code. What is typed there is never meant for a
 * Bot. At other controls, typing has to lead into the prompt: otherwise the next space bar would press them.
 */
const BESIDE_A_FIELD = '.ui-input-group, .tamb-kit-input';

const isAtAField = (target: EventTarget | null): boolean =>
  isEditableField(target) || (target instanceof Element && target.closest(BESIDE_A_FIELD) !== null);

type FieldOf = () => PromptEditorHandle | null;

/**
 * The view in which the user asked for a search that it doesn't have. While it has the focus, typing isn't meant for a
 * Bot.
 */
let unsearched: HTMLElement | null = null;

function noteMissedSearch({ defaultPrevented, target }: KeyboardEvent): void {
  const isInPrompt = document.activeElement?.closest('.tamb-page-dock, .tamb-task-composer');
  if (defaultPrevented || isKitLayerOpen() || (isAtAField(target) && !isInPrompt)) return;
  const views = document.querySelectorAll<HTMLElement>(`.tamb-tasks-view__scroller, [${stageMarkers.stage}]`);
  unsearched = [...views].at(-1) ?? null;
  unsearched?.focus();
}

/** The prompt, if the event is nobody else's and the prompt can be reached. */
function fieldFor(event: Event, fieldOf: FieldOf): PromptEditorHandle | null {
  if (unsearched && unsearched === document.activeElement) return null;
  if (event.defaultPrevented || isAtAField(event.target) || isAtAField(document.activeElement)) return null;
  const field = fieldOf();
  return field && !field.isInert() && !isKitLayerOpen() ? field : null;
}

/** Typing while the focus is elsewhere goes into the prompt. */
export function attachTypeToFocus(
  fieldOf: FieldOf,
  { isMac }: { isMac: boolean },
  signal: AbortSignal,
): void {
  const onKeyDown = (event: KeyboardEvent) => {
    const { key } = event;
    if (isCommandKey(event, 'f', { isMac })) noteMissedSearch(event);
    if (!isCharacterKey(event)) return;
    if (key === ' ' && document.activeElement?.matches(ACTIVATED_BY_SPACE)) return;
    const field = fieldFor(event, fieldOf);
    if (!field) return;
    event.preventDefault();
    field.insertText(key);
  };
  document.addEventListener('keydown', onKeyDown, { signal });
  document.addEventListener('pointerdown', () => (unsearched = null), { signal, capture: true });
}

/** Pasting while the focus is elsewhere goes into the prompt, or among its attachments. */
export function attachGlobalPaste(
  fieldOf: FieldOf,
  { isMac, onFiles }: { isMac: boolean; onFiles(files: File[]): void },
  signal: AbortSignal,
): void {
  // On Linux a middle click pastes what was last marked in any program, even where the user only opens a link.
  let isByPointer = false;
  const onRelease = ({ button }: MouseEvent) => (isByPointer = button === 1);
  // The page can't read the clipboard by itself. With the focus moved, the browser's own paste lands in the prompt.
  const onKeyDown = (event: KeyboardEvent) => {
    isByPointer = false;
    if (isCommandKey(event, 'v', { isMac })) fieldFor(event, fieldOf)?.focus();
  };
  const onPaste = (event: ClipboardEvent) => {
    const field = isByPointer ? null : fieldFor(event, fieldOf);
    if (!field || !event.clipboardData) return;
    const files = pastedFilesOf(event.clipboardData);
    if (files.length > 0) onFiles(files);
    else if (event.clipboardData.getData('text/plain') !== '') field.paste(event);
    else return;
    event.preventDefault();
  };
  document.addEventListener('keydown', onKeyDown, { signal });
  document.addEventListener('mouseup', onRelease, { signal, capture: true });
  document.addEventListener('paste', onPaste, { signal });
}
