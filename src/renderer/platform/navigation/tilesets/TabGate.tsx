import { type ReactNode, use } from 'react';
import { type EntrypointLink, linkKey } from '../entrypointLink.ts';
import { EntrypointErrorBoundary } from '../views/EntrypointErrorBoundary.tsx';
import { useTilesets } from './useTilesets.ts';

interface TabGateProps {
  link: EntrypointLink;
  children: ReactNode;
}

/** Lets a tab appear when what it needs is there. */
export function TabGate({ link, children }: TabGateProps) {
  const tilesets = useTilesets();
  return (
    <EntrypointErrorBoundary
      resetKey={linkKey(link)}
      // The failure has been reported where the loader ran.
      onCaught={() => {}}
      onRetry={() => tilesets.loads.retry(link)}
    >
      <Loaded link={link}>{children}</Loaded>
    </EntrypointErrorBoundary>
  );
}

function Loaded({ link, children }: TabGateProps) {
  const load = useTilesets().loads.promiseOf(link);
  if (load) use(load);
  return children;
}
