import { Activity, type ReactNode, Suspense, use } from 'react';
import { resolveEntrypointChain } from '../entrypointCatalog.ts';
import { type EntrypointLink, linkKey } from '../entrypointLink.ts';
import { EntrypointView } from '../views/EntrypointView.tsx';
import { LoadingFallback } from '../views/LoadingFallback.tsx';
import { useNavigationRuntime, useNavigationView } from '../views/NavigationProvider.tsx';
import { TabGate } from './TabGate.tsx';

/** A tab's content. It stays mounted behind the others until many more have been looked at. */
export function TileView({ link, active }: { link: EntrypointLink; active: boolean }) {
  const { keptTiles } = useNavigationView();
  if (!active && !keptTiles.includes(linkKey(link))) return null;
  return (
    <Activity mode={active ? 'visible' : 'hidden'}>
      <Suspense>
        <CodeGate link={link}>
          <Suspense fallback={<LoadingFallback link={link} boundary={link.entrypointId} />}>
            <TabGate link={link}>
              <EntrypointView link={link} isTile />
            </TabGate>
          </Suspense>
        </CodeGate>
      </Suspense>
    </Activity>
  );
}

/** Shows nothing while the code of a tab loads: it is there in a moment. */
function CodeGate({ link, children }: { link: EntrypointLink; children: ReactNode }) {
  const { catalog, chunks } = useNavigationRuntime();
  const chain = resolveEntrypointChain(catalog, link);
  const leaf = chain.at(-1)!;
  const ready = [
    chunks.views.mountChunk(leaf.id, leaf.view),
    ...chain.flatMap(({ id, layout }) => (layout ? [chunks.layouts.mountChunk(id, layout)] : [])),
  ];
  for (const chunk of ready) use(chunk);
  return children;
}
