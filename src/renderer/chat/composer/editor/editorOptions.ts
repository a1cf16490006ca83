import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';
import type { DictatedWords } from './dictationAtCaret.ts';
import type { EmojiOptions, MentionOptions, SkillOptions } from '../menus/menuOptions.ts';

/** `prompt` is the chat's composer. `plain` has text, links, mentions and skills, and Enter breaks the line. */
export type EditorSurface = 'prompt' | 'plain';

export interface PromptEditorHandle {
  /** Focuses the editor, with the caret at the end. If the user is already writing there, the caret stays. */
  focus(): void;
  /** The same for a press beside the text, which moves the caret to the end even then. */
  focusEnd(): void;
  /** Gives up the focus. */
  leave(): void;
  isInert(): boolean;
  /** Whether an input method is in the middle of a word here, which would break off if the field were removed. */
  isComposing(): boolean;
  isVoiceSessionActive(): boolean;
  /** Clears the editor, unless the user has typed on since the send. */
  clearConsumed(sent: PromptContent): void;
  restore(content: PromptContent): void;
  insertQuote(quote: string): boolean;
  /** Inserts text at the end, as if it had been typed. */
  insertText(text: string): void;
  /** Pastes at the end, by the editor's own rules. */
  paste(event: ClipboardEvent): void;
  /** Absent in the plain field that stands in for the editor: there, dictated text comes at the end. */
  dictated?: DictatedWords;
}

/** The surface and the menus' options are read once; all else may change with each render. */
export interface PromptEditorOptions {
  surface: EditorSurface;
  /** The accessible name. */
  label: string;
  placeholder?: string;
  mention?: MentionOptions;
  skill?: SkillOptions;
  emoji?: EmojiOptions;
  replacesEmoticons?: boolean;
  /** With another key the editor starts anew, from the initial content and without a history. */
  slotKey: string;
  getInitialContent(): PromptContent;
  /** Where the caret stood in the plain field that the editor replaces, as offsets into the prompt. */
  getInitialSelection?(): { start: number; end: number } | null;
  /** The user was typing the initial content just now, so a menu may open at the caret. */
  continuesTyping?(): boolean;
  onChange(content: PromptContent): void;
  onHandle(handle: PromptEditorHandle | null): void;
  onSubmit?(): void;
  /** True when the key was used. */
  onEscape?(): boolean;
  onFiles?(files: File[]): void;
  isVoiceSessionActive?(): boolean;
  isFocusForced?(): boolean;
  holdsInitialFocus?: boolean;
  isFocusElsewhere?(): boolean;
}
