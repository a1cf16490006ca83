import { type ComponentType, type ReactNode, useContext } from 'react';
import type { Entrypoint, EntrypointLayoutProps } from '../catalog/entrypoint.ts';
import type { EntrypointDeclaration } from '../declareEntrypoint.ts';
import { type EntrypointLink, linkKey } from '../entrypointLink.ts';
import { BoundaryTrace } from './BoundaryTrace.tsx';
import { EntrypointErrorBoundary } from './EntrypointErrorBoundary.tsx';
import { EntrypointErrorView } from './EntrypointErrorView.tsx';
import { FailureView } from './failureView.ts';
import { useNavigationRuntime } from './NavigationProvider.tsx';
import { useEntrypointChunk } from './useEntrypointChunk.ts';

interface EntrypointChunkProps {
  part: 'view' | 'layout';
  entrypoint: Entrypoint;
  load: () => Promise<{ default: unknown }>;
  link: EntrypointLink;
  isTile: boolean;
  activeChild?: EntrypointDeclaration | null;
  children?: ReactNode;
}

/** A view or a layout. When it fails, the rest of the window goes on. */
export function EntrypointChunk(props: EntrypointChunkProps) {
  const { part, entrypoint, load, link, isTile, activeChild = null, children } = props;
  const { chunks, onEntrypointError } = useNavigationRuntime();
  const Fallback = useContext(FailureView);
  const { id, surface, errorView = Fallback } = entrypoint;
  const cache = part === 'view' ? chunks.views : chunks.layouts;
  const { component, loadFailed, retry } = useEntrypointChunk(cache, id, load);
  // The folder's declaration says which properties its view takes.
  const Content = component as ComponentType<EntrypointLayoutProps>;
  return (
    <BoundaryTrace id={part === 'view' ? id : `layout:${id}`}>
      <EntrypointErrorBoundary
        failed={part}
        resetKey={linkKey(link)}
        Fallback={errorView}
        onCaught={(error) => {
          const phase = loadFailed() ? 'chunk_load' : 'render';
          onEntrypointError({ entrypointId: id, surface, phase, error });
        }}
        // Code that has loaded needn't load again; other places may be showing it.
        onRetry={() => void (loadFailed() && retry())}
      >
        <Content link={link} isTile={isTile} activeChild={activeChild}>
          {part === 'layout' ? <FailureView value={EntrypointErrorView}>{children}</FailureView> : null}
        </Content>
      </EntrypointErrorBoundary>
    </BoundaryTrace>
  );
}
