import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { PlacesCard } from '../../../../card-formats/places/places.ts';
import { hasPlacesMap } from '../../../chat/cards/places/placesFacts.ts';
import { FullScreenToggle } from '../../../chat/cards/map/controls.tsx';
import { ProviderCredit } from '../../../chat/cards/map/credits.tsx';
import { useElementSize } from '../../../chat/cards/map/elementSize.ts';
import { activatePin, keepInView, listingItemOf } from '../../../chat/cards/map/keepInView.ts';
import { PinMap } from '../../../chat/cards/map/PinMap.tsx';
import { useTileSource } from '../../../chat/cards/map/tileSource.ts';
import { placeEntryOf, placeMarksOf } from '../../../chat/cards/places/placeEntry.ts';
import { PlaceList } from '../../../chat/cards/places/PlaceList.tsx';
import type { StageProps } from '../../../chat/featureViews.ts';
import { CardStage } from '../../../chat/stage/CardStage.tsx';
import { useSteadyAgent } from '../../../chat/transcript/useSteadyAgent.ts';
import { isServerHosted } from '../../../client/roster/agentRow.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { serviceClock } from '../../../platform/timing/serviceClock.ts';
import { AreaSearchBanner } from './AreaSearchBanner.tsx';
import { usePlacesAreaSearch } from './lookups.ts';
import { text } from './messages.ts';
import { PlacePage } from './PlacePage.tsx';
import './placesStage.css';

const NARROWEST_SPLIT_PX = 760;

/** `split`: a panel beside the map. `map`: a strip under it. `panel`: no map. */
function arrangementOf(facts: {
  hasMap: boolean;
  isNarrow: boolean;
  isFullScreen: boolean;
  showsPage: boolean;
}) {
  if (!facts.hasMap) return 'panel';
  if (facts.showsPage) return facts.isNarrow ? 'panel' : 'split';
  return facts.isNarrow || facts.isFullScreen ? 'map' : 'split';
}

export function PlacesStage({ card, at, shownId: firstShownId, onClose }: StageProps<PlacesCard>) {
  const say = useTranslate();
  const source = useTileSource('orvo_bot_places_map');
  const { attach, width } = useElementSize();
  const { state: areaSearch, search } = usePlacesAreaSearch(at);
  // Only the backend searches, and it doesn't know the conversations of the box.
  const isSearchable = isServerHosted(useSteadyAgent(at.agentId)) && card.search !== undefined;
  const [selectedId, select] = useState(firstShownId);
  const [isFullScreen, setFullScreen] = useState(false);

  // The stage opens on the card's own places, whatever a search found in an earlier visit.
  const [skipped] = useState(areaSearch.found);
  const [openedAtMs] = useState(() => serviceClock.now());
  const { places, provider = card.provider } = (areaSearch.found !== skipped && areaSearch.found) || card;
  const toldAtMs = places === card.places ? at.entryTimestampMs : openedAtMs;
  const entries = useMemo(() => places.map((place) => placeEntryOf(place, toldAtMs)), [places, toldAtMs]);
  const [opened, show] = useState(() => entries.find(({ place }) => place.id === firstShownId));
  // A search may end while the user reads a place's page, and find other places.
  const shown = opened && (entries.find(({ place }) => place.id === opened.place.id) ?? opened);
  const hasMap = hasPlacesMap({ ...card, provider, places });
  const isNarrow = (width || window.innerWidth) < NARROWEST_SPLIT_PX;
  const arrangement = arrangementOf({ hasMap, isNarrow, isFullScreen, showsPage: shown !== undefined });
  const panel = useFocusInPanel(shown?.place.id);

  const open = (id: string) => {
    select(id);
    show(entries.find(({ place }) => place.id === id));
  };
  const back = () => show(undefined);
  const leaveFullScreen = () => setFullScreen(false);
  const isMapEnlarged = arrangement === 'map' && !isNarrow;
  const leadsBack = shown !== undefined && shown.place.id !== firstShownId;

  return (
    <CardStage
      title={card.search?.query ?? say(text.places)}
      subtitle={say(text.count, { count: entries.length })}
      arrow={shown && { label: say(text.back), goBack: back }}
      actions={provider && <ProviderCredit provider={provider} />}
      size={hasMap ? 'wide' : 'page'}
      onBack={isMapEnlarged ? leaveFullScreen : leadsBack ? back : undefined}
      onClose={onClose}
    >
      <div ref={attach} className="tamb-places-stage" data-arrangement={arrangement} data-places-map>
        <div ref={panel} className="tamb-places-stage__panel">
          {shown ? (
            <PlacePage key={shown.place.id} entry={shown} provider={provider} at={at} />
          ) : (
            <PlaceList
              label={say(text.places)}
              entries={entries}
              layout={arrangement === 'map' ? 'strip' : 'column'}
              selectedId={selectedId}
              onOpen={open}
              onPoint={select}
            />
          )}
        </div>
        {arrangement !== 'panel' && (
          <PinMap
            marks={placeMarksOf(entries)}
            source={source}
            provider={provider === 'yelp' ? 'yelp' : 'mapbox'}
            selectedId={selectedId}
            onPick={(id, event) => (shown ? open(id) : activatePin(event, id))}
            controls={
              !isNarrow &&
              !shown && (
                <FullScreenToggle isFullScreen={isFullScreen} onToggle={() => setFullScreen(!isFullScreen)} />
              )
            }
            banner={(sight) =>
              isSearchable && <AreaSearchBanner sight={sight} search={areaSearch} onSearch={search} />
            }
          />
        )}
      </div>
    </CardStage>
  );
}

/**
 * The list and a place's page replace each other. The focus goes to the page, and then back to the place's item in the
 * list.
 */
function useFocusInPanel(shownId: string | undefined) {
  const panel = useRef<HTMLDivElement>(null);
  const lastShownId = useRef<string>(undefined);
  useLayoutEffect(() => {
    const leftId = lastShownId.current;
    lastShownId.current = shownId;
    if (!panel.current) return;
    if (shownId !== undefined) return panel.current.querySelector('article')?.focus({ preventScroll: true });
    if (leftId === undefined) return panel.current.querySelector('ul')?.focus({ preventScroll: true });
    const item = listingItemOf(panel.current, leftId);
    if (item) keepInView(item, 'auto');
    (item?.querySelector('button') ?? panel.current.querySelector('ul'))?.focus({ preventScroll: true });
  }, [shownId]);
  return panel;
}
