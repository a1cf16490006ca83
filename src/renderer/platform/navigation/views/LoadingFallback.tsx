import { useInsertionEffect, useLayoutEffect } from 'react';
import { resolveEntrypointChain } from '../entrypointCatalog.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import { useNavigationRuntime } from './NavigationProvider.tsx';
import './surfaces.css';

export interface LoadingFallbackProps {
  link: EntrypointLink;
  /** What is being waited for: the view, or the layout around it. */
  boundary: string;
}

/** What the nearest entrypoint shows while a view loads. */
export function LoadingFallback({ link, boundary }: LoadingFallbackProps) {
  const { catalog, trace } = useNavigationRuntime();
  const fallback = trace.fallbackOf(link.entrypointId, boundary);
  useInsertionEffect(() => fallback.insert(), [fallback]);
  useLayoutEffect(() => fallback.arm(), [fallback]);
  const Loading = resolveEntrypointChain(catalog, link).findLast(({ loading }) => loading)?.loading;
  return Loading ? <Loading /> : <div className="tamb-view-loading" aria-busy="true" />;
}
