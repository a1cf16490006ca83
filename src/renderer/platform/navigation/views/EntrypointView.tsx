import { type ReactNode, Suspense } from 'react';
import type { Entrypoint } from '../catalog/entrypoint.ts';
import { resolveEntrypointChain } from '../entrypointCatalog.ts';
import { type EntrypointLink, linkKey } from '../entrypointLink.ts';
import { EntrypointChunk } from './EntrypointChunk.tsx';
import { LoadingFallback } from './LoadingFallback.tsx';
import { useNavigationRuntime } from './NavigationProvider.tsx';

export interface EntrypointViewProps {
  link: EntrypointLink;
  isTile?: boolean;
}

/** The view that a link names, inside the layouts of the entrypoints above it. */
export function EntrypointView({ link, isTile = false }: EntrypointViewProps) {
  const { catalog } = useNavigationRuntime();
  const chain = resolveEntrypointChain(catalog, link);
  const leaf = chain.at(-1)!;
  const fallback = <LoadingFallback link={link} boundary={leaf.id} />;
  const view = (
    <EntrypointChunk
      key={leaf.followsParams ? leaf.id : linkKey(link)}
      part="view"
      entrypoint={leaf}
      load={leaf.view}
      link={link}
      isTile={isTile}
    />
  );
  return withLayouts(chain, { link, isTile, view, fallback });
}

interface Nesting {
  link: EntrypointLink;
  isTile: boolean;
  view: ReactNode;
  /** Stands in for the view while the layout around it is there already. */
  fallback: ReactNode;
}

function withLayouts(chain: readonly Entrypoint[], { link, isTile, view, fallback }: Nesting): ReactNode {
  return chain.reduceRight(
    (inner, entrypoint, at) => {
      const { id, layout } = entrypoint;
      if (!layout) return inner;
      const element = (
        <EntrypointChunk
          key={id}
          part="layout"
          entrypoint={entrypoint}
          load={layout}
          link={link}
          isTile={isTile}
          activeChild={chain[at + 1]?.handle ?? null}
        >
          <Suspense fallback={inner.fallback}>{inner.element}</Suspense>
        </EntrypointChunk>
      );
      return { element, fallback: <LoadingFallback link={link} boundary={`layout:${id}`} /> };
    },
    { element: view, fallback },
  ).element;
}
