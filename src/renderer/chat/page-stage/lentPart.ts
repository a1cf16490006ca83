import { useState } from 'react';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import { stageMarkers } from '../stage/markers.ts';

/** A part of the chat that another place can borrow as it stands: with its focus, its scrolling and what is typed. */
export interface LentPart {
  /** Where React draws the part, by a portal. */
  element: HTMLElement;
  /** The ref of the part's place in the chat. It stands before the portal, so that the part is measured in its place. */
  home(place: HTMLDivElement): Stop;
  /** The ref of another place. The part goes home before that place is taken away. */
  lend(place: HTMLDivElement): Stop;
}

function move(element: HTMLElement, into: HTMLElement): void {
  if (element.parentNode === into) return;
  if (!element.isConnected || !into.isConnected) {
    into.append(element);
    return;
  }
  const { activeElement } = element.ownerDocument;
  // The move keeps the focus, but puts the caret before all that is written.
  const selection = element.ownerDocument.getSelection();
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = selection ?? {};
  into.moveBefore(element, null);
  // With the focus elsewhere, setting the selection would take it from there.
  if (!element.contains(activeElement)) return;
  if (anchorNode && focusNode && element.contains(anchorNode) && element.contains(focusNode))
    selection?.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
}

function createLentPart(): LentPart {
  const element = document.createElement('div');
  element.style.display = 'contents';
  element.setAttribute(stageMarkers.lent, '');
  let home: HTMLElement | null = null;
  return {
    element,
    home(place) {
      home = place;
      move(element, place);
      return () => {
        home = null;
      };
    },
    lend(place) {
      const { height } = (element.firstElementChild ?? element).getBoundingClientRect();
      // What lies around the part mustn't move meanwhile.
      if (home) Object.assign(home.style, { display: 'block', height: `${height}px` });
      move(element, place);
      return () => {
        if (!home) return;
        Object.assign(home.style, { display: '', height: '' });
        move(element, home);
      };
    },
  };
}

export const useLentPart = (): LentPart => useState(createLentPart)[0];
