import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useAgentRow } from '../../../client/roster/useAgentRow.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import type { DesignSelection } from '../../../../foundation/frames/canvasFrame.ts';
import { text } from './messages.ts';
import { CanvasAnnotationEditor } from './CanvasAnnotationEditor.tsx';
import { playCommentBurst } from './commentBurst.ts';
import { anchorOf, fitInto, type Place, placeAnnotationMarker } from './placement.ts';
import type { CanvasDesign } from './useCanvasDesign.ts';
import './design.css';

/**
 * Lies over the canvas: the comments' markers, the comment that is being written, and the button that adds them to the
 * chat. While the canvas loads anew, only the comment that is being written stays, and keeps the focus.
 */
export function CanvasDesignLayer({ design, isLoading }: { design: CanvasDesign; isLoading: boolean }) {
  const { rects, state, store, offered } = design;
  const annotations = isLoading ? [] : design.annotations;
  const say = useTranslate();
  const layer = useRef<HTMLDivElement>(null);
  const isWriting = design.writing !== null;
  const hasWritten = useRef(false);
  useEffect(() => {
    // The page keeps the focus once the field is gone.
    if (hasWritten.current && !isWriting) layer.current?.focus();
    hasWritten.current = isWriting;
  }, [isWriting]);
  const isHinted = useStore(store.hintCanvasId) !== null;
  const markers = annotations.map((annotation, index) => {
    const place = placeAnnotationMarker(annotation, rects.get(annotation.id));
    const marker = (
      <Marker
        key={annotation.id}
        place={place}
        number={index + 1}
        label={say(text.openComment, { number: index + 1, note: annotation.note })}
        onPress={() => design.edit(annotation.id)}
      />
    );
    return { place, marker };
  });
  return (
    <div ref={layer} className="tamb-canvas-design" tabIndex={-1}>
      {markers.map(({ place, marker }) => place && marker)}
      {offered && <CanvasCommentOffer selection={offered} onComment={() => design.begin(offered)} />}
      <CanvasAnnotationEditor design={design} />
      {isHinted && state.isActive && <CanvasDesignHint agentId={design.agentId} />}
      {/* The bar would cover the buttons of a comment that is being written near the foot of the page. */}
      {annotations.length > 0 && !isWriting && design.agentId !== null && (
        <div className="tamb-canvas-design__bar">
          <KitText level="label">{say(text.waiting, { count: annotations.length })}</KitText>
          {/* Comments whose subject has gone from the page still go to the Bot. */}
          {markers.map(({ place, marker }) => !place && marker)}
          <Button size="sm" variant="primary" onClick={design.addToChat}>
            {say(text.addToChat)}
          </Button>
        </div>
      )}
    </div>
  );
}

function Marker(props: { place: Place | null; number: number; label: string; onPress(): void }) {
  const marker = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => playCommentBurst(marker.current!), []);
  return (
    <button
      ref={marker}
      type="button"
      className="tamb-canvas-marker"
      style={props.place ?? undefined}
      aria-label={props.label}
      onClick={props.onPress}
    >
      {props.number}
    </button>
  );
}

const CanvasDesignHint = ({ agentId }: { agentId: string | null }) => {
  const say = useTranslate();
  const agent = useAgentRow(agentId ?? '')?.name.trim();
  return (
    <div className="tamb-canvas-design__bar" data-canvas-design-hint="">
      <Icon name="chat-bubble" size="sm" />
      <KitText level="label">{agent ? say(text.hintFor, { agent }) : say(text.hint)}</KitText>
    </div>
  );
};

function CanvasCommentOffer({ selection, onComment }: { selection: DesignSelection; onComment(): void }) {
  const say = useTranslate();
  const offer = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<Place>(() => anchorOf(selection));
  useLayoutEffect(() => {
    const { offsetWidth: width, offsetHeight: height, offsetParent } = offer.current!;
    const anchor = anchorOf(selection);
    const page = { width: offsetParent!.clientWidth, height: offsetParent!.clientHeight };
    const next = fitInto(
      { left: anchor.left - width / 2, top: Math.round(anchor.top) },
      { width, height },
      page,
    );
    setPlace((before) => (before.left === next.left && before.top === next.top ? before : next));
  }, [selection]);
  return (
    <div
      ref={offer}
      className="tamb-canvas-offer"
      role="group"
      aria-label={say(text.selectionActions)}
      data-canvas-comment-offer=""
      style={place}
      // The text stays selected.
      onMouseDown={(event) => event.preventDefault()}
    >
      <Button size="sm" variant="elevated" leadingIcon="chat-bubble" onClick={onComment}>
        {say(text.comment)}
      </Button>
    </div>
  );
}
