import { expect, test, vi } from 'vitest';
import { stageMarkers } from '../../stage/markers.ts';
import type { PromptEditorHandle } from '../editor/editorOptions.ts';
import { attachGlobalPaste, attachTypeToFocus } from './documentInput.ts';

test('what is pasted beside the prompt goes into it, but not what a middle click brings along', () => {
  const listening = new AbortController();
  const paste = vi.fn();
  const field = { isInert: () => false, focus() {}, paste } as Partial<PromptEditorHandle>;
  attachGlobalPaste(() => field as PromptEditorHandle, { isMac: false, onFiles() {} }, listening.signal);
  const happen = (event: Event) => document.body.dispatchEvent(event);
  const pasteText = () => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', 'marked in another program');
    happen(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  };

  happen(new MouseEvent('mouseup', { button: 1, bubbles: true }));
  pasteText();
  expect(paste).not.toHaveBeenCalled();
  happen(new KeyboardEvent('keydown', { key: 'Insert', shiftKey: true, bubbles: true }));
  pasteText();
  expect(paste).toHaveBeenCalledOnce();
  listening.abort();
});

test('what is typed beside the prompt goes into it, but not what belongs to another field', () => {
  const listening = new AbortController();
  const insertText = vi.fn();
  const field = { isInert: () => false, insertText } as Partial<PromptEditorHandle>;
  attachTypeToFocus(() => field as PromptEditorHandle, { isMac: false }, listening.signal);
  document.body.innerHTML = `
    <button>a</button>
    <button role="combobox">b</button>
    <button role="combobox" class="tamb-kit-input">+44</button>
    <div class="ui-input-group"><input type="password" /><button>Show</button></div>`;
  for (const button of document.querySelectorAll('button'))
    button.dispatchEvent(new KeyboardEvent('keydown', { key: button.textContent[0]!, bubbles: true }));
  expect(insertText.mock.calls).toEqual([['a'], ['b']]);

  // After Ctrl+F in a view without a search, typed words aren't meant for a Bot.
  for (const view of [stageMarkers.stage, 'class="tamb-tasks-view__scroller"']) {
    document.body.innerHTML = `<div ${view} tabindex="-1"></div>`;
    for (const key of [{ key: 'f', ctrlKey: true }, { key: 'c' }])
      document.body.firstElementChild!.dispatchEvent(new KeyboardEvent('keydown', { ...key, bubbles: true }));
  }
  expect(insertText).toHaveBeenCalledTimes(2);
  listening.abort();
});
