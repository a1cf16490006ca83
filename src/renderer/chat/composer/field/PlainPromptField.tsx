import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react';
import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';
import { textFormOf } from '../../../client/rich-text/referenceNodes.ts';
import { appendToPrompt } from '../appendToPrompt.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';
import { isSendKey } from '../../../platform/input/sendKey.ts';
import type { PromptEditorHandle, PromptEditorOptions } from '../editor/editorOptions.ts';
import { pastedFilesOf } from '../intake/pastedFiles.ts';

export interface PlainPromptFieldProps extends PromptEditorOptions {
  field: RefObject<HTMLTextAreaElement | null>;
  onComposingChange(isComposing: boolean): void;
}

/** Takes the keys until the editor has loaded, and for good if it never does. Chips show as their text. */
export function PlainPromptField({ field, onComposingChange, ...options }: PlainPromptFieldProps) {
  const content = useRef<PromptContent>({ prompt: '' });
  const isComposing = useRef(false);
  const noteComposing = (next: boolean) => {
    isComposing.current = next;
    onComposingChange(next);
  };

  /** Typing on at the end keeps the draft's chips. */
  const noteTyped = (prompt: string) => {
    const before = content.current;
    content.current = prompt.startsWith(before.prompt)
      ? appendToPrompt(before, prompt.slice(before.prompt.length))
      : { prompt };
    options.onChange(content.current);
  };
  const reportTyped = useEffectEvent(noteTyped);

  const begin = useEffectEvent((element: HTMLTextAreaElement) => {
    const focusEnd = () => {
      element.focus();
      element.setSelectionRange(element.value.length, element.value.length);
    };
    const restore = (next: PromptContent) => {
      content.current = next;
      element.value = next.prompt;
      if (!options.isFocusElsewhere?.()) focusEnd();
    };
    const insertText = (text: string) => {
      element.value += text;
      focusEnd();
      reportTyped(element.value);
    };
    const handle: PromptEditorHandle = {
      focus: () => document.activeElement === element || focusEnd(),
      focusEnd,
      leave: () => element.blur(),
      restore,
      insertText,
      isInert: () => element.closest('[inert]') !== null,
      isComposing: () => isComposing.current,
      isVoiceSessionActive: () => options.isVoiceSessionActive?.() ?? false,
      clearConsumed: ({ prompt }) => element.value.trim() === prompt.trim() && restore({ prompt: '' }),
      paste: ({ clipboardData }) => insertText(clipboardData?.getData('text/plain') ?? ''),
      insertQuote(quote) {
        insertText(`${element.value && '\n'}${textFormOf({ type: 'quoteReference', attrs: { quote } })}\n`);
        return true;
      },
    };
    restore(options.getInitialContent());
    options.onHandle(handle);
    return () => options.onHandle(null);
  });
  useLayoutEffect(() => (field.current ? begin(field.current) : undefined), [field, options.slotKey]);

  return (
    <textarea
      ref={field}
      className="tamb-prompt"
      rows={1}
      dir="auto"
      aria-label={options.label}
      placeholder={options.placeholder}
      onInput={({ currentTarget }) => noteTyped(currentTarget.value)}
      onCompositionStart={() => noteComposing(true)}
      onCompositionEnd={() => noteComposing(false)}
      onKeyDown={(event) => {
        if (isComposingKey(event.nativeEvent)) return;
        if (isSendKey(event.nativeEvent)) options.onSubmit?.();
        else if (event.key !== 'Escape' || !options.onEscape?.()) return;
        event.preventDefault();
      }}
      onPaste={(event) => {
        const files = pastedFilesOf(event.clipboardData);
        if (files.length === 0) return;
        event.preventDefault();
        options.onFiles?.(files);
      }}
    />
  );
}
