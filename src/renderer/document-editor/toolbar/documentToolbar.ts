import type { AnyExtension, Editor } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import { addressWrittenAs } from '../../../foundation/model/links/webAddress.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import {
  findLinkAtSelection,
  formattingActions,
  type FormattingOptions,
  type LinkRange,
} from './formattingActions.ts';
import { selectionTooltipKeybindings, type ShownTooltip } from './selectionTooltipKeybindings.ts';
import { type NormalizedToolbarAction, normalizeToolbarAction, type ToolbarAction } from './toolbarAction.ts';

export interface DocumentToolbarModel {
  /** Text that can't be edited has the page's own actions only. */
  actionsFor(editor: Editor): readonly NormalizedToolbarAction[];
  /** The part of the text whose link is being written. */
  link: Cell<LinkRange | null>;
  /** To be added to the editor. */
  extension: AnyExtension;
  /** The view calls it when it appears, and the returned function when it goes. */
  noteShown(view: ShownTooltip): Stop;
}

/** A host with a port has no scheme yet. */
const WHOLE_ADDRESS = /^(?:[#/]|(?:tel|sms):|[a-z][a-z\d+.-]*:(?!\d+(?:[/?#]|$)))/i;

const MAY_BEGIN_WITH_HOST = /^[^/?#]*[.:]/;

interface DocumentToolbarOptions extends Pick<FormattingOptions, 'say' | 'isMac' | 'onUserFormattingAction'> {
  /** What the page offers beside the formatting. */
  actions?: readonly ToolbarAction[];
}

/** What can be done with a selection of one document. */
export function createDocumentToolbar({
  actions = [],
  ...options
}: DocumentToolbarOptions): DocumentToolbarModel {
  const link = createCell<LinkRange | null>(null, { name: 'document-link' });
  let shown: ShownTooltip | null = null;
  const formatting = formattingActions({
    ...options,
    openLinkEditor(editor) {
      const { from, to } = editor.state.selection;
      // The field stands beside the text, and takes no typing while that is out of sight.
      editor.view.dispatch(editor.state.tr.scrollIntoView());
      link.set(findLinkAtSelection(editor) ?? { from, to, href: '' });
    },
  });
  const own = actions.map(normalizeToolbarAction);
  const all = [...formatting, ...own];
  const actionsFor = ({ isEditable }: Editor) => (isEditable ? all : own);
  return {
    actionsFor,
    link,
    noteShown(view) {
      shown = view;
      return () => {
        if (shown === view) shown = null;
      };
    },
    extension: selectionTooltipKeybindings(actionsFor, () => shown),
  };
}

/** The part of the text that has the link, after a change elsewhere in it. Null when it is gone. */
export function movedLink({ from, to, href }: LinkRange, { mapping }: Transaction): LinkRange | null {
  const moved = { from: mapping.map(from, 1), to: mapping.map(to, -1), href };
  return moved.from < moved.to ? moved : null;
}

const mailAddressOf = (typed: string) => {
  const address = addressWrittenAs(typed);
  return address?.startsWith('mailto:') ? address : undefined;
};

/** Markdown reads “www.” as http, but a typed one gets https. */
const placeOf = (href: string) => URL.parse(href)?.href.replace(/^http:/, 'https:');

/** Whether the words are the link's own address, and would go on naming the old one. */
function leadsAsWritten(words: string, href: string): boolean {
  const written = placeOf(addressWrittenAs(words) ?? '');
  return written !== undefined && written === placeOf(href);
}

/** An empty address takes the link away. False, with nothing changed, for one that documents don't link to. */
export function applyLink(editor: Editor, link: LinkRange, typed: string): boolean {
  const { from, to } = link;
  const address = typed.trim();
  // An address that was there before may lead to a file.
  const isWhole = address === link.href || WHOLE_ADDRESS.test(address) || !MAY_BEGIN_WITH_HOST.test(address);
  const href = isWhole ? address : (mailAddressOf(address) ?? `https://${address}`);
  if (href !== '' && !editor.can().chain().setTextSelection({ from, to }).setLink({ href }).run())
    return false;
  const chain = editor.chain().focus();
  if (href === '') return chain.setTextSelection({ from, to }).unsetLink().setTextSelection(to).run();
  // Words with a picture among them are no address, so the picture stays.
  const shown = editor.state.doc.textBetween(from, to, ' ', '\ufffc');
  const words =
    href !== link.href && leadsAsWritten(shown, link.href) ? href.replace(/^mailto:([^?]*).*/i, '$1') : null;
  const end = words === null ? to : from + words.length;
  if (words !== null) chain.command(({ tr }) => Boolean(tr.insertText(words, from, to)));
  // The caret goes behind the link: if its words stayed selected, one more Enter would replace them.
  return chain.setTextSelection({ from, to: end }).setLink({ href }).setTextSelection(end).run();
}
