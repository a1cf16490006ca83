import { Activity, Suspense } from 'react';
import { type EntrypointLink, linkKey } from '../entrypointLink.ts';
import { EntrypointView } from '../views/EntrypointView.tsx';
import { useNavigationView } from '../views/NavigationProvider.tsx';

/** A tab's content. It stays mounted behind the others until many more have been looked at. */
export function TileView({ link, active }: { link: EntrypointLink; active: boolean }) {
  const { keptTiles } = useNavigationView();
  if (!active && !keptTiles.includes(linkKey(link))) return null;
  return (
    <Activity mode={active ? 'visible' : 'hidden'}>
      <Suspense>
        <EntrypointView link={link} tile />
      </Suspense>
    </Activity>
  );
}
