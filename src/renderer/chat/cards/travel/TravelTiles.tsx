import type { ReactNode } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { attachHorizontalWheelScroll } from '../../../platform/behaviours/horizontalScroll.ts';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import './results.css';
import type { TileFocusKeeper } from './tileFocus.ts';
import { TravelTilePhoto } from './tiles.tsx';

export interface TravelTile {
  photoUrl: string | undefined;
  title: string;
  /** Each one line high. */
  lines: ReactNode;
}

export interface TravelTilesProps<Item> {
  label: string;
  items: readonly Item[];
  tileOf(item: Item): TravelTile;
  layout: 'grid' | 'strip';
  placeholderIcon: IconName;
  focus: TileFocusKeeper;
  /** What a press does, for the tooltip. */
  openHint: string;
  onOpen(item: Item, invoker: HTMLElement): void;
  /** The pointer or the focus has come to a tile. */
  onPoint?(id: string): void;
  /** Controls of the tile's own, over its photo. */
  actionsOf?(id: string): ReactNode;
}

const attachStrip = (strip: HTMLElement | null) => (strip ? attachHorizontalWheelScroll(strip) : undefined);

export function TravelTiles<Item extends { id: string }>(props: TravelTilesProps<Item>) {
  const { label, items, tileOf, layout, placeholderIcon, focus, openHint, onOpen, onPoint, actionsOf } =
    props;
  return (
    <div className="tamb-travel-tiles">
      <ul
        key={layout}
        ref={layout === 'strip' ? attachStrip : undefined}
        aria-label={label}
        data-layout={layout}
      >
        {items.map((item) => {
          const { photoUrl, title, lines } = tileOf(item);
          const point = () => onPoint?.(item.id);
          return (
            <li key={item.id} data-place-id={item.id}>
              <button
                ref={focus.tileRef(item.id)}
                type="button"
                className="tamb-travel-tile"
                title={openHint}
                onFocus={point}
                onPointerMove={point}
                onClick={({ currentTarget }) => onOpen(item, currentTarget)}
              >
                <span className="tamb-travel-tile__photo">
                  <TravelTilePhoto
                    photo={photoUrl ? { url: photoUrl, alt: '' } : undefined}
                    placeholderIcon={placeholderIcon}
                  />
                </span>
                <KitText weight="medium" truncate>
                  <bdi>{title}</bdi>
                </KitText>
                {lines}
              </button>
              {actionsOf && <span className="tamb-travel-tile__actions">{actionsOf(item.id)}</span>}
            </li>
          );
        })}
      </ul>
    </div>
  );
}
