import { type MouseEvent, type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import type { GeoBounds, Point } from '../../../../foundation/mapProjection.ts';
import { readingDirection } from '../../../platform/input/readingDirection.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { stageMarkers } from '../../stage/markers.ts';
import { ZoomControls } from './controls.tsx';
import { mapFeedbackUrlOf, ProviderAttribution } from './credits.tsx';
import { useElementBox, useElementSize } from './elementSize.ts';
import { attachMapInput, zoomBy } from './mapInput.ts';
import { type MapMark, MapMarks } from './MapMarks.tsx';
import {
  fitMapView,
  type MapChrome,
  type MapFrame,
  type MapView,
  mapVisibleBounds,
  screenPointOf,
  viewShowing,
  visibleRectOf,
} from './mapView.ts';
import { text } from './messages.ts';
import { boundingRect, centreOf, grown, holds } from './rects.ts';
import { TileLayer } from './TileLayer.tsx';
import type { TileSource } from './tileSource.ts';
import { useMapCamera } from './useMapCamera.ts';

const FIT_ZOOM = 17;
const SELECTION_MARGIN_PX = 40;

/** What a map shows right now. */
export interface MapViewport {
  bounds: GeoBounds;
  isSettled: boolean;
  /** Whether the map still shows all pins, since nobody has moved it. */
  isFitted: boolean;
}

export interface PinMapProps {
  marks: readonly MapMark[];
  source: TileSource | null;
  provider: 'mapbox' | 'yelp';
  chrome?: MapChrome | undefined;
  selectedId?: string | undefined;
  onPick(id: string, event: MouseEvent<HTMLElement>): void;
  /**
   * Called for a press on the map's ground. Passing it makes this a card's map, which stands still and leaves the wheel
   * to the conversation.
   */
  onOpen?(invoker: HTMLElement): void;
  /** Above the zoom buttons. */
  controls?: ReactNode;
  /** Stands at the top of the map, in the middle. */
  banner?(sight: MapViewport): ReactNode;
}

/** A map of pins or prices. It fills its parent. */
export function PinMap(props: PinMapProps) {
  const { attach, width, height } = useElementSize();
  return (
    <div ref={attach} className="tamb-map">
      {width > 0 && height > 0 && <SizedMap {...props} width={width} height={height} />}
    </div>
  );
}

const pointsOf = (marks: readonly MapMark[]) => marks.map(({ point }) => point);

function SizedMap(props: PinMapProps & { width: number; height: number }) {
  const { marks, source, provider, selectedId, onPick, onOpen, width, height, chrome } = props;
  const say = useTranslate();
  const direction = readingDirection();
  const frame: MapFrame = { width, height, chrome };
  const fit = (some: readonly MapMark[], maxZoom: number) =>
    fitMapView({ ...frame, points: pointsOf(some), maxZoom });
  const fitted = fit(marks, FIT_ZOOM);
  const { view, glide, isSettled, moves } = useMapCamera(fitted);
  const [buttons, banner, credits] = [
    useElementBox(direction),
    useElementBox(direction),
    useElementBox(direction),
  ];
  const ground = useRef<HTMLDivElement>(null);
  const isMovable = !onOpen;

  useEffect(() => {
    if (isMovable && ground.current) return attachMapInput(ground.current, moves, { width, height, chrome });
    return undefined;
  }, [isMovable, moves, width, height, chrome]);

  const bringIntoView = useEffectEvent((id: string | undefined) => {
    const point = marks.find((mark) => mark.id === id)?.point;
    const visible = visibleRectOf(frame);
    if (isMovable && point && !holds(grown(visible, -SELECTION_MARGIN_PX), screenPointOf(point, view)))
      moves.glide(({ zoom }) => viewShowing(point, centreOf(visible), zoom));
  });
  useEffect(() => bringIntoView(selectedId), [selectedId]);

  return (
    <>
      <div
        ref={ground}
        className="tamb-map__ground"
        dir="ltr"
        role={isMovable ? 'application' : 'group'}
        aria-label={say(isMovable ? text.mapKeys : text.map)}
        tabIndex={isMovable ? 0 : undefined}
        onClick={({ target, currentTarget }) => target === currentTarget && onOpen?.(currentTarget)}
      >
        {source && (
          <TileLayer
            source={source}
            view={view}
            fitted={fitted}
            glide={glide}
            width={width}
            height={height}
            hasGround={isMovable}
          />
        )}
        {marks.length > 0 && <StageAnchor points={pointsOf(marks)} view={view} />}
        <MapMarks
          marks={marks}
          view={view}
          frame={frame}
          controls={[buttons.box, banner.box, credits.box].filter((box) => box !== null)}
          selectedId={selectedId}
          isOnDarkMap={source?.isDark ?? false}
          onPick={onPick}
          onReveal={(some, { currentTarget }) =>
            onOpen ? onOpen(currentTarget) : moves.glide(() => fit(some, FIT_ZOOM + 1))
          }
        />
      </div>
      <div ref={banner.ref} className="tamb-map__banner">
        {props.banner?.({ bounds: mapVisibleBounds(view, frame), isSettled, isFitted: view === fitted })}
      </div>
      <div ref={buttons.ref} className="tamb-map__buttons">
        {props.controls}
        {isMovable && (
          <ZoomControls
            onZoom={(steps) => zoomBy(steps, moves, frame)}
            onFit={() => moves.glide(() => fitted)}
          />
        )}
      </div>
      <div ref={credits.ref} className="tamb-map__credits" style={{ marginBottom: chrome?.bottom }}>
        <ProviderAttribution
          provider={provider}
          feedbackUrl={source && mapFeedbackUrlOf(view, width, height)}
        />
      </div>
    </>
  );
}

/** Marks the same area on a card's map and on its stage's, so that one can grow out of the other. */
function StageAnchor({ points, view }: { points: readonly Point[]; view: MapView }) {
  const centre = screenPointOf(centreOf(boundingRect(points)), view);
  const transform = `translate(${centre.x}px, ${centre.y}px) scale(${2 ** (view.zoom - 12)})`;
  return <span className="tamb-map__anchor" style={{ transform }} {...{ [stageMarkers.anchor]: '' }} />;
}
