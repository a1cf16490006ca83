import type { EditorState } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { isMenuPress } from '../../platform/input/menuPress.ts';
import {
  hrefOf,
  linkElementOf,
  type LinkMenuRequest,
  linkMenuRequestOf,
  linkTargetOf,
} from './linkTarget.ts';

interface Press {
  doc: EditorState['doc'];
  link: Element;
  selection: EditorState['selection'];
}

function end(event: Event): true {
  event.preventDefault();
  event.stopPropagation();
  return true;
}

/** A link's menu opens without moving the selection, which a press would do. */
export function linkContextMenuHandlers(
  onLinkContextMenu: ((request: LinkMenuRequest) => void) | undefined,
  linkOf: (target: EventTarget | null) => Element | null = linkElementOf,
) {
  let press: Press | null = null;
  return {
    mousedown({ state }: EditorView, event: MouseEvent): boolean {
      press = null;
      const link = isMenuPress(event) ? linkOf(event.target) : null;
      if (!onLinkContextMenu || !link || !linkTargetOf(hrefOf(link) ?? '')) return false;
      press = { doc: state.doc, link, selection: state.selection };
      event.preventDefault();
      return true;
    },
    contextmenu(view: EditorView, event: MouseEvent): boolean {
      const link = linkOf(event.target);
      const href = link && hrefOf(link);
      const remembered = press;
      press = null;
      if (!onLinkContextMenu || !href) return false;
      const request = linkMenuRequestOf(href, { x: event.clientX, y: event.clientY });
      if (request) {
        if (remembered?.link === link && remembered.doc === view.state.doc)
          view.dispatch(view.state.tr.setSelection(remembered.selection));
        onLinkContextMenu(request);
      }
      return end(event);
    },
    keydown(_: EditorView, event: KeyboardEvent): boolean {
      const asks = event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey);
      const link = asks && !event.repeat ? linkOf(event.target) : null;
      const href = link && hrefOf(link);
      if (!onLinkContextMenu || !href) return false;
      const { left, bottom } = link.getBoundingClientRect();
      const request = linkMenuRequestOf(href, { x: left, y: bottom });
      if (request) onLinkContextMenu(request);
      return end(event);
    },
  };
}
