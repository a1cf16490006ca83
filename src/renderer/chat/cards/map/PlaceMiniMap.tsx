import type { Point } from '../../../../foundation/mapProjection.ts';
import { type PlaceCategory, pinLookOf } from '../places/placeCategory.ts';
import { mapFeedbackUrlOf, ProviderAttribution } from './credits.tsx';
import { useElementSize } from './elementSize.ts';
import { fitMapView, screenPointOf } from './mapView.ts';
import { PinDot } from './pins.tsx';
import { TileLayer } from './TileLayer.tsx';
import type { TileSource } from './tileSource.ts';

const HEIGHT_PX = 168;

export interface PlaceMiniMapProps {
  /** From `worldPointOf`. */
  point: Point;
  category: PlaceCategory;
  source: TileSource;
}

export function PlaceMiniMap({ point, category, source }: PlaceMiniMapProps) {
  const { attach, width } = useElementSize();
  const view = fitMapView({ points: [point], width, height: HEIGHT_PX });
  const { x, y } = screenPointOf(point, view);
  return (
    <div ref={attach} className="tamb-map tamb-map--mini" style={{ height: HEIGHT_PX }} data-place-mini-map>
      {width > 0 && (
        <>
          <div className="tamb-map__ground" dir="ltr">
            <TileLayer
              source={source}
              view={view}
              fitted={view}
              glide={null}
              width={width}
              height={HEIGHT_PX}
            />
            <span className="tamb-map__spot" style={{ transform: `translate(${x}px, ${y}px)` }}>
              <PinDot {...pinLookOf(category)} isExpanded />
            </span>
          </div>
          <div className="tamb-map__credits">
            <ProviderAttribution provider="mapbox" feedbackUrl={mapFeedbackUrlOf(view, width, HEIGHT_PX)} />
          </div>
        </>
      )}
    </div>
  );
}
