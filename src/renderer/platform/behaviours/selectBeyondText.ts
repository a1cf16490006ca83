import { Plugin } from '@tiptap/pm/state';
import { clamp } from '../../../foundation/clamp.ts';

/**
 * The editor's library selects only while the pointer is over the text. A drag beyond it, such as to reach the
 * beginning of a line, is meant for the nearest place, as in any other field.
 */
export const selectBeyondText = () =>
  new Plugin({
    view(view) {
      const placeAt = view.posAtCoords.bind(view);
      view.posAtCoords = (point) => {
        const { left, right, top, bottom } = view.dom.getBoundingClientRect();
        const nearest = () => ({
          left: clamp(point.left, left + 1, right - 1),
          top: clamp(point.top, top + 1, bottom - 1),
        });
        return placeAt(point) ?? placeAt(nearest());
      };
      return { destroy: () => void (view.posAtCoords = placeAt) };
    },
  });
