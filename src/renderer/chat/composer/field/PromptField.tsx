import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { CellView } from '../../../../foundation/resources/cell.ts';
import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';
import { agentIdOfSlot } from '../../../client/send/drafts/slotKeys.ts';
import { captureError } from '../../../platform/errorReports.ts';
import { isCharacterKey } from '../../../platform/input/characterKey.ts';
import { lazyModule } from '../../../platform/lazyModule.tsx';
import { isKitLayerOpen } from '../../../platform/overlays/openSurfaces.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { scheduleTask } from '../../../platform/timing/scheduleTask.ts';
import type { PromptEditorHandle, PromptEditorOptions } from '../editor/editorOptions.ts';
import { isEditableField } from '../../../platform/input/textFields.ts';
import { composerSeedOf, type PendingSeed } from './composerSeed.ts';
import { PlainPromptField } from './PlainPromptField.tsx';

const editorModule = lazyModule(() => import('../editor/PromptEditorHost.tsx'));

const loadEditor = () =>
  void editorModule
    .preload()
    .catch((error: unknown) => captureError(error, { area: 'prompt-editor', level: 'warning' }));

export interface PromptFieldProps
  extends Omit<
    PromptEditorOptions,
    'surface' | 'getInitialContent' | 'getInitialSelection' | 'continuesTyping' | 'isFocusElsewhere'
  > {
  /** `plain` knows only text, links, mentions and skills. */
  surface?: PromptEditorOptions['surface'];
  /** The one truth about the prompt. The field writes it through `onChange`, and shows what others write there. */
  text: CellView<PromptContent>;
  pendingSeed?: PendingSeed | null | undefined;
  /** Whether only the user may move the focus here. */
  isKeptUnfocused?(): boolean;
  /** Whether what is typed has begun a new prompt, rather than changing the one in the field. */
  beginsAnother?(typed: string): boolean;
  /** Takes no focus when it appears, since the user means the field beside it. */
  leavesInitialFocus?: boolean;
}

/** The plain field's focus and selection when the editor took its place. */
interface Handover {
  hadFocus: boolean;
  selection: { start: number; end: number } | null;
}

/**
 * The editor is too large for the first paint. A plain field stands in until the page is idle or a key is typed,
 * and then hands over text, caret and focus, though never in the middle of an input method's composition.
 */
export function PromptField(props: PromptFieldProps) {
  const { text, pendingSeed, isKeptUnfocused, beginsAnother, leavesInitialFocus, ...given } = props;
  const loaded = useStore(editorModule.loaded);
  const [editor, setEditor] = useState(loaded);
  const [isComposing, setIsComposing] = useState(false);
  const root = useRef<HTMLDivElement>(null);
  const plainField = useRef<HTMLTextAreaElement>(null);
  const handle = useRef<PromptEditorHandle>(null);
  const handover = useRef<Handover>(null);
  const hasAppeared = useRef(false);
  /** What the field holds, to tell its own changes from those of others. */
  const shown = useRef<PromptContent>({ prompt: '' });
  /** What the field held after the user's last change. */
  const typed = useRef<PromptContent>(null);

  useEffect(() => scheduleTask('warm-up', loadEditor), []);
  useLayoutEffect(() => {
    hasAppeared.current = true;
  }, []);
  useLayoutEffect(() => {
    const plain = plainField.current;
    const box = root.current;
    // The editor's own effects have run by now, so the handover has been used.
    handover.current = null;
    box?.style.removeProperty('min-height');
    if (!box || !plain || !loaded || isComposing) return;
    const selection = shown.current.richText
      ? null
      : { start: plain.selectionStart, end: plain.selectionEnd };
    handover.current = { hadFocus: document.activeElement === plain, selection };
    // The editor is empty for a moment. A field that shrank with it would move the transcript off its end.
    box.style.minHeight = `${box.offsetHeight}px`;
    setEditor(loaded);
  }, [loaded, isComposing, editor, given.slotKey]);
  useLayoutEffect(
    () =>
      text.subscribe(() => {
        const [before, next] = [shown.current, text.get()];
        if (next.prompt === before.prompt && next.richText === before.richText) return;
        shown.current = next;
        if (next.prompt === '') handle.current?.clearConsumed(before);
        else handle.current?.restore(next);
      }),
    [text],
  );

  const options: PromptEditorOptions = {
    ...given,
    surface: given.surface ?? 'prompt',
    getInitialContent() {
      if (!handover.current) shown.current = composerSeedOf(text.get(), pendingSeed).seed;
      return shown.current;
    },
    getInitialSelection: () => handover.current?.selection ?? null,
    continuesTyping: () => handover.current?.hadFocus === true && typed.current === shown.current,
    isFocusElsewhere() {
      if (handover.current) return !handover.current.hadFocus;
      if (isKeptUnfocused?.() || (leavesInitialFocus && !hasAppeared.current)) return true;
      const focused = document.activeElement;
      return !root.current?.contains(focused) && (isKitLayerOpen() || isEditableField(focused));
    },
    onChange(content) {
      loadEditor();
      shown.current = typed.current = content;
      given.onChange(content);
    },
    onHandle(next) {
      handle.current = next;
      given.onHandle(next);
    },
  };
  return (
    <div
      ref={root}
      className="tamb-prompt-field"
      data-bot-id={agentIdOfSlot(given.slotKey)}
      onKeyDownCapture={(event) => {
        if (isCharacterKey(event.nativeEvent) && beginsAnother?.(event.key)) event.preventDefault();
      }}
    >
      {editor ? (
        <editor.PromptEditorHost {...options} />
      ) : (
        <PlainPromptField {...options} field={plainField} onComposingChange={setIsComposing} />
      )}
    </div>
  );
}
