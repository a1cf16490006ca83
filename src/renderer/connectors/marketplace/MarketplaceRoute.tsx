import { type RefObject, use, useEffect, useReducer, useRef, useState } from 'react';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import type { EntrypointViewProps } from '../../platform/navigation/catalog/entrypoint.ts';
import { useNavigation, useNavigationView } from '../../platform/navigation/views/NavigationProvider.tsx';
import { useStepBackWithin } from '../../platform/navigation/views/stepsWithin.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { WindowFrame, WindowPlace } from '../../settings-rows/WindowFrame.tsx';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { DetailPaneHeader } from './pane-chrome/DetailPaneHeader.tsx';
import type { ConnectAppsSurface } from './pane-chrome/connectAppsReady.ts';
import { useConnectAppsReadyCommit } from './pane-chrome/useConnectAppsReadyCommit.ts';
import { useDetailPaneChrome } from './pane-chrome/useDetailPaneChrome.ts';
import { DetailBackRow, DetailSearchRow } from '../plugin-detail/frame.tsx';
import { useMarketplaceActions } from './actions/useMarketplaceActions.ts';
import { SearchField } from './search/SearchField.tsx';
import { CustomServerFormHost } from './CustomServerFormHost.tsx';
import './marketplace.css';
import { MarketplaceContext, useMarketplace } from './marketplaceContext.ts';
import { MarketplaceNews, type NewsEdge, newsEdgeOf } from './MarketplaceNews.tsx';
import { MarketplacePane } from './MarketplacePane.tsx';
import { text } from './messages.ts';
import { iconOfSection } from './browse/categories.ts';
import type { MarketplaceTarget } from './model/targets.ts';
import { nextStack, type Pane, type PaneStack, paneKey, placeOf, shownPane, stackFrom } from './panes.ts';
import { arrivalPaneOf, hasFocusTarget, type MarketplaceParams } from './params.ts';
import { ReadFailures } from './ReadFailures.tsx';
import { SetupDialog } from '../plugin-setup/SetupDialog.tsx';
import { type MarketplaceCategories, useMarketplaceCategories } from './useMarketplaceCategories.ts';
import { useMarketplaceData } from './useMarketplaceData.ts';
import { usePanePlaces } from './usePanePlaces.ts';

/** The app's own connectors are there before the backend has answered. */
const isOfMarketplace = ({ native, builtinServerIdentifier }: CatalogEntry): boolean =>
  native === undefined && builtinServerIdentifier === undefined;

const NO_PARAMS: MarketplaceParams = {};

/** The marketplace starts afresh whenever it is opened for something else. */
export function MarketplaceRoute({ link }: EntrypointViewProps<MarketplaceParams>) {
  return <MarketplaceRoot key={JSON.stringify(link.params ?? NO_PARAMS)} link={link} />;
}

function MarketplaceRoot({ link }: Pick<EntrypointViewProps<MarketplaceParams>, 'link'>) {
  const { params = NO_PARAMS } = link;
  const say = useTranslate();
  const navigation = useNavigation();
  const searchMessages = use(ShellActionsContext)?.searchMessages;
  const { selection, mcp } = useClient();
  const agentId = useStoreSelector(selection.snapshots, () => selection.readCurrentAgentId());
  const data = useMarketplaceData({ hasFocusTarget: hasFocusTarget(params) });
  const categories = useMarketplaceCategories(data);
  const [stack, move] = useReducer(nextStack, params, (arrival) => stackFrom(arrivalPaneOf(arrival)));
  const pane = shownPane(stack);
  // Reports name the page that was opened first, and not each one after it.
  const [surface] = useState<ConnectAppsSurface>(() =>
    pane.kind === 'browse' ? 'marketplace_frame' : 'section',
  );
  const [addedName, setAddedName] = useState<string | null>(null);
  const [hasGoneOn, noteGoneOn] = useState(false);
  const [newsEdge, setNewsEdge] = useState<NewsEdge>('end');
  const actions = useMarketplaceActions({ ...data, agentId, onGone: () => move({ kind: 'gone', pane }) });

  const key = paneKey(pane);
  const places = usePanePlaces(key);
  const root = useRef<HTMLDivElement>(null);
  const noteCommit = useConnectAppsReadyCommit(surface);
  const hasRows = data.servers.length > 0 || data.catalog.some(isOfMarketplace);
  useEffect(() => noteCommit(hasRows));

  /** The news was about the page that the user now leaves. */
  const dismissNews = () => {
    actions.dismissNotice();
    mcp.dismissConnectorSuiteOutcome();
    setAddedName(null);
  };
  const go = (step: Parameters<typeof move>[0]) => {
    places.remember();
    dismissNews();
    noteGoneOn(true);
    move(step);
  };
  const open = (target: MarketplaceTarget) => go({ kind: 'push', target });
  const close = () => navigation.pop('overlay');
  const stepBack = () => {
    places.forget();
    dismissNews();
    move({ kind: 'back' });
  };
  const back = (canGoBack = false) => {
    const { searchReturnQuery } = params;
    const isArrival = stack.panes.length === 1;
    if (isArrival && searchReturnQuery) {
      close();
      return searchMessages?.(searchReturnQuery);
    }
    if (isArrival && canGoBack) return void navigation.back();
    stepBack();
  };
  const isFilledIn = actions.setupForm !== null;
  // A step back doesn't leave a form that lies over the pages.
  useStepBackWithin(link, isFilledIn || stack.panes.length > 1 ? () => isFilledIn || back() : null);
  const showAdded = (name: string) => {
    go({ kind: 'go', pane: { kind: 'manage' } });
    setAddedName(name);
    actions.tellAdded(name);
  };
  const isForm = pane.kind === 'detail' && pane.target.kind === 'custom-plugin';
  const place = isForm ? undefined : placeOf(stack);
  return (
    <MarketplaceContext value={{ data, actions, agentId, addedName, hasGoneOn, open }}>
      <WindowFrame
        title={say(text.marketplace)}
        initialFocus={places.beginning}
        closeLabel={say(text.backToChats)}
        className="tamb-marketplace"
        isStill
        places={<Places {...{ place, categories }} onGo={(next) => go({ kind: 'go', pane: next })} />}
        onClose={close}
        onEscape={stack.panes.length > 1 && place !== pane ? () => back() : undefined}
      >
        <div ref={root} className="tamb-marketplace__pane">
          <PaneChrome
            {...{ pane, stack, categories, isForm, root }}
            onBack={back}
            onSearchEmptied={stepBack}
          />
          {isForm ? (
            <CustomServerFormHost
              existingServerNames={data.servers.map(({ name }) => name)}
              onDone={() => back()}
              onAdded={showAdded}
            />
          ) : (
            <div
              key={key}
              ref={places.attach}
              className="tamb-marketplace__scroll"
              tabIndex={-1}
              onClickCapture={(event) => setNewsEdge(newsEdgeOf(event))}
            >
              <div className="tamb-plugins">
                <ReadFailures />
                <MarketplacePane {...{ pane, categories }} />
              </div>
            </div>
          )}
          {!isForm && <MarketplaceNews pane={pane} edge={newsEdge} />}
        </div>
        {actions.setupForm && <SetupDialog key={actions.setupForm.entry.id} form={actions.setupForm} />}
      </WindowFrame>
    </MarketplaceContext>
  );
}

interface PaneChromeProps {
  pane: Pane;
  stack: PaneStack;
  categories: MarketplaceCategories;
  isForm: boolean;
  root: RefObject<HTMLElement | null>;
  onBack(canGoBack: boolean): void;
  onSearchEmptied(): void;
}

/** The header above each pane. Scrolling changes its look, and redraws nothing else. */
function PaneChrome({ pane, stack, categories, isForm, root, onBack, onSearchEmptied }: PaneChromeProps) {
  const say = useTranslate();
  const { data, open } = useMarketplace();
  const { canGoBack } = useNavigationView();
  const key = paneKey(pane);
  const { compact, lifted, heroTitle, observeHeroTitle } = useDetailPaneChrome({
    compact: true,
    paneKey: key,
    paneSettled: true,
    rootRef: root,
  });
  useEffect(() => {
    const viewport = root.current?.querySelector<HTMLElement>('.tamb-marketplace__scroll') ?? null;
    return viewport ? followHeroTitle(viewport, observeHeroTitle) : undefined;
  }, [key, root, observeHeroTitle]);
  return (
    <DetailPaneHeader compact={compact} lifted={lifted}>
      <div className="tamb-plugins-chrome" data-narrow={isForm || undefined}>
        {pane.kind === 'detail' && <DetailBackRow onBack={() => onBack(canGoBack)} />}
        {heroTitle === 'hidden' && <PaneTitle pane={pane} />}
        <DetailSearchRow
          search={<SearchField stack={stack} categories={categories} onEmptied={onSearchEmptied} />}
        >
          {!isForm && !data.isOrvoConnectorsOnly && (
            <Button
              variant="ghost"
              size="lg"
              leadingIcon="plus"
              onClick={() => open({ kind: 'custom-plugin' })}
            >
              {say(text.addYourOwn)}
            </Button>
          )}
        </DetailSearchRow>
      </div>
    </DetailPaneHeader>
  );
}

/** The title may appear late, after its data has been read, or change with that. */
function followHeroTitle(
  viewport: HTMLElement,
  observe: ReturnType<typeof useDetailPaneChrome>['observeHeroTitle'],
): () => void {
  const find = () => viewport.querySelector('[data-detail-hero-title]');
  let title = find();
  let stop = observe(viewport);
  const changes = new MutationObserver(() => {
    const found = find();
    if (found === title) return;
    title = found;
    stop?.();
    stop = observe(viewport);
  });
  changes.observe(viewport, { childList: true, subtree: true });
  return () => {
    changes.disconnect();
    stop?.();
  };
}

/** Shown while the page's own title is out of sight. */
function PaneTitle({ pane }: { pane: Pane }) {
  const { data } = useMarketplace();
  const target = pane.kind === 'detail' ? pane.target : null;
  const title =
    target?.kind === 'plugin'
      ? data.catalog.find(({ id, pluginName }) => [id, pluginName].includes(target.entryId))?.displayName
      : target?.kind === 'installed' && data.servers.find(({ id }) => id === target.serverId)?.name;
  return title && <b dir="auto">{title}</b>;
}

interface PlacesProps {
  place: Pane | undefined;
  categories: MarketplaceCategories;
  onGo(pane: Pane): void;
}

function Places({ place, categories: { categories }, onGo }: PlacesProps) {
  const say = useTranslate();
  const shownCategory =
    place?.kind === 'detail' && place.target.kind === 'category-filter' ? place.target.filterKey : null;
  return (
    <>
      <WindowPlace
        icon="compass"
        label={say(text.discover)}
        isShown={place?.kind === 'browse'}
        onOpen={() => onGo({ kind: 'browse' })}
      />
      <WindowPlace
        icon="plug"
        label={say(text.installed)}
        isShown={place?.kind === 'manage'}
        onOpen={() => onGo({ kind: 'manage' })}
      />
      {categories.length > 0 && <h2>{say(text.categories)}</h2>}
      {categories.map(({ key, label }) => (
        <WindowPlace
          key={key}
          icon={key === 'mac' ? 'laptop' : iconOfSection(key)}
          label={label}
          isShown={key === shownCategory}
          onOpen={() => onGo({ kind: 'detail', target: { kind: 'category-filter', filterKey: key } })}
        />
      ))}
    </>
  );
}
