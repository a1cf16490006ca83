import type { MouseEvent } from 'react';
import type { Layer } from '../../overlays/useLayer.ts';

export interface BackdropProps {
  /** Says which elements behind the menu answer the same press that closes it. */
  backdropPassthroughTargetFilter?: (target: Element) => boolean;
  onBackdropDismiss?: () => void;
}

/** Keeps a press outside of the menu from doing more than closing it. */
export const Backdrop = ({
  layer,
  backdropPassthroughTargetFilter = () => false,
  onBackdropDismiss,
}: BackdropProps & { layer: Layer }) => (
  <div
    className="ui-menu-backdrop"
    data-component="menu-backdrop"
    role="presentation"
    style={{ zIndex: layer.zIndex === null ? undefined : layer.zIndex - 1 }}
    onPointerDown={onBackdropDismiss}
    onClick={(event) => {
      passOn(event, backdropPassthroughTargetFilter);
      event.currentTarget.dataset['pressed'] = '';
    }}
    // A right click on something else opens its menu at once.
    onContextMenu={(event) => passOn(event, () => true)}
  />
);

function passOn(event: MouseEvent, isMeant: (target: Element) => boolean): void {
  event.preventDefault();
  event.stopPropagation();
  const [, behind] = document.elementsFromPoint(event.clientX, event.clientY);
  if (behind && isMeant(behind)) behind.dispatchEvent(new window.MouseEvent(event.type, event.nativeEvent));
}
