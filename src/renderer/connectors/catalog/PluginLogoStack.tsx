import { useEffect, useMemo } from 'react';
import type { CSSProperties } from 'react';
import type { ConnectLogo } from '../../client/integrations/connectLogos.ts';
import { useClient } from '../../client/useClient.tsx';
import { ToolIcon } from '../../platform/brand-icons/ToolIcon.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { usePluginLogos } from '../useConnectors.ts';
import './PluginLogoStack.css';
import { type PromoCatalog, usePromoCatalog } from './useCatalog.ts';

const MOST_LOGOS = 3;
const STEP_MS = 60;

export type PluginLogoStackState =
  { kind: 'ready'; logos: readonly ConnectLogo[]; isSaved: boolean } | { kind: 'pending' | 'cleared' };

/** What is connected comes first, then what most people have. */
function picksOf({ listed, servers, teamInstallCounts }: PromoCatalog): ConnectLogo[] {
  const connected = new Set(
    servers.filter(({ status }) => status === 'connected').map(({ pluginId }) => pluginId),
  );
  const standing = (id: string, rank = Infinity): number =>
    connected.has(id) ? -Infinity : rank - (teamInstallCounts[id] ?? 0);
  return listed
    .filter(({ iconUrl }) => iconUrl)
    .toSorted((one, other) => {
      const [a, b] = [standing(one.id, one.popularityRank), standing(other.id, other.popularityRank)];
      return a === b ? 0 : a - b;
    })
    .slice(0, MOST_LOGOS)
    .map(({ id, displayName, iconUrl }) => ({ key: id, name: displayName, iconUrl }));
}

/** The logos of a few plugins; those of last time until the new ones are there. */
export function usePluginLogoStack(): PluginLogoStackState {
  const { connectLogos } = useClient();
  const catalog = usePromoCatalog();
  const saved = useStore(connectLogos.snapshots);
  const picks = useMemo(() => catalog && picksOf(catalog), [catalog]);
  const pictures = usePluginLogos(picks?.flatMap(({ iconUrl }) => iconUrl ?? []) ?? []);
  const logos = useMemo(
    () =>
      picks &&
      pictures &&
      picks.map((pick, at) => ({ ...pick, ...(pictures[at] && { logo: pictures[at] }) })),
    [picks, pictures],
  );
  useEffect(() => {
    if (logos) connectLogos.remember(logos);
  }, [connectLogos, logos]);

  if (logos) return { kind: 'ready', logos, isSaved: false };
  if (saved) return { kind: 'ready', logos: saved, isSaved: true };
  return { kind: catalog ? 'pending' : 'cleared' };
}

interface PluginLogoStackProps {
  logos: readonly ConnectLogo[];
  /** If set, they come in one after the other. */
  enterAfterMs?: number;
}

export const PluginLogoStack = ({ logos, enterAfterMs }: PluginLogoStackProps) => (
  <span className="tamb-plugin-logos" data-enters={enterAfterMs !== undefined || undefined} aria-hidden>
    {logos.map(({ key, name, iconId, logo }, at) => {
      const style: CSSProperties =
        enterAfterMs === undefined ? {} : { animationDelay: `${enterAfterMs + at * STEP_MS}ms` };
      return (
        <span key={key} style={style}>
          <ToolIcon {...{ name, iconId }} iconUrl={logo} size={16} />
        </span>
      );
    })}
  </span>
);
