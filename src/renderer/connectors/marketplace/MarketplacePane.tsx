import { type ReactNode, use, useEffect, useEffectEvent, useId } from 'react';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { BotListingDetailBySlug } from '../bot-listings/BotListingDetailBySlug.tsx';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { PluginsGrid, PluginsGroup, PluginsRowPlaceholder } from './grid/PluginsGroup.tsx';
import { MacAppDetail } from '../mac-apps/MacAppDetail.tsx';
import { useBotSkills } from './browse/BotSkillsList.tsx';
import { MarketplaceCatalogSection } from './browse/CatalogSection.tsx';
import { OtherBots } from './browse/OtherBots.tsx';
import { MarketplaceHeadline, MarketplaceShelves } from './browse/Shelves.tsx';
import { ThisMacSection } from './browse/ThisMac.tsx';
import { ManagePane } from './ManagePane.tsx';
import { useMarketplace } from './marketplaceContext.ts';
import { text } from './messages.ts';
import type { MarketplaceTarget } from './model/targets.ts';
import type { Pane } from './panes.ts';
import { PluginDetailPane } from './PluginDetailPane.tsx';
import { SearchResults } from './search/SearchResults.tsx';
import { ServerPane } from './ServerPane.tsx';
import { SkillPane } from './SkillPane.tsx';
import type { MarketplaceCategories } from './useMarketplaceCategories.ts';

interface MarketplacePaneProps {
  pane: Pane;
  categories: MarketplaceCategories;
}

/** The content of a pane. If its subject is gone, it shows the first page. */
export function MarketplacePane({ pane, categories }: MarketplacePaneProps) {
  if (pane.kind === 'detail') return <TargetPane target={pane.target} categories={categories} />;
  return pane.kind === 'manage' ? <ManagePane /> : <BrowseHome categories={categories} />;
}

function BrowseHome({ categories }: Pick<MarketplacePaneProps, 'categories'>) {
  const { data } = useMarketplace();
  return (
    <>
      <MarketplaceHeadline />
      {data.isCatalogPending ? <Placeholders /> : <MarketplaceShelves categories={categories} />}
    </>
  );
}

function Placeholders() {
  const say = useTranslate();
  const titleId = useId();
  return (
    <PluginsGroup title={say(text.loading)} titleId={titleId}>
      <PluginsGrid labelledBy={titleId}>
        {Array.from({ length: 6 }, (_, index) => (
          <PluginsRowPlaceholder key={index} />
        ))}
      </PluginsGrid>
    </PluginsGroup>
  );
}

interface TargetPaneProps extends Pick<MarketplacePaneProps, 'categories'> {
  target: MarketplaceTarget;
}

function TargetPane({ target, categories }: TargetPaneProps): ReactNode {
  const { data, open } = useMarketplace();
  const home = <BrowseHome categories={categories} />;
  const entryNamed = (entryId: string, draw: (entry: CatalogEntry) => ReactNode) => {
    // Links may give a plugin's name instead of its id.
    const entry = data.catalog.find(({ id, pluginName }) => id === entryId || pluginName === entryId);
    return entry ? draw(entry) : data.isCatalogPending ? <Placeholders /> : home;
  };
  const sectionNamed = (key: string) => {
    if (key === 'mac') return <ThisMacSection onOpenApp={(app) => open({ kind: 'mac-app', app })} />;
    if (key === 'bots') return <OtherBots isPage />;
    const section = categories.sections.find((one) => one.key === key);
    if (section) return <MarketplaceCatalogSection isPage title={section.title} items={section.entries} />;
    return data.isCatalogPending ? <Placeholders /> : home;
  };
  switch (target.kind) {
    case 'search':
      return <SearchResults query={target.query} />;
    case 'category-filter':
      return sectionNamed(target.filterKey);
    case 'plugin-section':
      return sectionNamed(target.sectionKey);
    case 'plugin':
      return entryNamed(target.entryId, (entry) => (
        <PluginDetailPane entry={entry} intent={target.intent} slackThread={target.slackThread} />
      ));
    case 'setup':
      return entryNamed(target.entryId, (entry) => <SetupPane entry={entry} />);
    case 'installed': {
      const server = [...data.servers, ...data.orvoServers].find(({ id }) => id === target.serverId);
      if (server) return <ServerPane server={server} />;
      return data.isInstallStatePending ? <Placeholders /> : home;
    }
    case 'bot':
      return <BotPane botSlug={target.botSlug} />;
    case 'skill':
      return <OpenedSkill workflowId={target.workflowId} home={home} />;
    case 'mac-app':
      return <MacAppDetail app={target.app} />;
    // The frame shows its form in place of a pane.
    case 'custom-plugin':
      return null;
  }
}

/** The plugin's page, with its form over it. */
function SetupPane({ entry }: { entry: CatalogEntry }) {
  const { actions, data } = useMarketplace();
  const openSetup = useEffectEvent(() => actions.openSetup(entry));
  // The list of installed plugins says which fields have a value already.
  const isKnown = !data.isInstallStatePending;
  useEffect(() => {
    if (isKnown) openSetup();
  }, [entry.id, isKnown]);
  return <PluginDetailPane entry={entry} />;
}

function BotPane({ botSlug }: { botSlug: string }) {
  const addBot = use(ShellActionsContext)?.importBotTemplate;
  return (
    <BotListingDetailBySlug
      botSlug={botSlug}
      {...(addBot && { onAdd: (shareId) => addBot(shareId, undefined, { isOver: true }) })}
    />
  );
}

function OpenedSkill({ workflowId, home }: { workflowId: string; home: ReactNode }) {
  const { agentId } = useMarketplace();
  return agentId === null ? home : <SkillOf {...{ workflowId, agentId, home }} />;
}

function SkillOf(props: { workflowId: string; agentId: string; home: ReactNode }) {
  const skills = useBotSkills(props.agentId);
  const skill = skills?.find(({ id }) => id === props.workflowId);
  if (skill) return <SkillPane skill={skill} agentId={props.agentId} />;
  return skills ? props.home : <Placeholders />;
}
