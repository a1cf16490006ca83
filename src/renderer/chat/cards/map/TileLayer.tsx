import { type SyntheticEvent, useState } from 'react';
import type { MapView } from './mapView.ts';
import type { TileSource } from './tileSource.ts';
import { createMapTileLevels, groundLevels, liveTileZoom, type MapGlide, mapTileCover } from './tiles.ts';
import './map.css';

export interface TileLayerProps {
  source: TileSource;
  view: MapView;
  fitted: MapView;
  glide: MapGlide | null;
  width: number;
  height: number;
  /** For a map that can be moved. */
  hasGround?: boolean;
}

/** A tile shows once it can be painted. One that fails stays hidden, and the level below shows through. */
function reveal({ currentTarget: tile }: SyntheticEvent<HTMLImageElement>): void {
  const show = () => tile.setAttribute('data-loaded', '');
  tile.decode().then(show, show);
}

export function TileLayer({ source, view, fitted, glide, width, height, hasGround = false }: TileLayerProps) {
  const [mapTileLevels] = useState(createMapTileLevels);
  const live = liveTileZoom(view, glide);
  const levels = [
    ...(hasGround ? groundLevels(live, view, { x: width / 2, y: height / 2 }) : []),
    ...mapTileLevels(view, fitted, glide),
  ];
  return (
    <div className="tamb-map__tiles" aria-hidden>
      {[...new Map(levels.map((level) => [level.zoom, level])).values()].map(({ zoom, cover }) => {
        const { left, top, scale, tiles } = mapTileCover({ view, cover, width, height, tileZoom: zoom });
        return (
          <div
            key={zoom}
            className="tamb-map__level"
            data-live={zoom === live || undefined}
            style={{ zIndex: zoom, transform: `translate(${left}px, ${top}px) scale(${scale})` }}
          >
            {tiles.map((tile) => (
              <img
                key={tile.key}
                className="tamb-map__tile"
                src={source.addressOf(tile)}
                alt=""
                draggable={false}
                referrerPolicy="no-referrer"
                style={{ transform: `translate(${tile.left}px, ${tile.top}px)` }}
                onLoad={reveal}
              />
            ))}
          </div>
        );
      })}
    </div>
  );
}
