import { useClient } from '../../client/useClient.tsx';
import type { WindowPart } from '../../platform/windowPart.ts';

const found = import.meta.glob('../../*/windowParts.ts', {
  eager: true,
  import: 'windowParts',
}) as Record<string, readonly WindowPart[]>;
const parts = Object.values(found).flat();

/** What the features' `windowParts.ts` bring to one place of the window. */
export function WindowParts({ place }: Pick<WindowPart, 'place'>) {
  const isMainWindow = useClient().desktop.popoutAgentId === null;
  return parts.map(
    ({ Part, ...part }, index) =>
      part.place === place && (isMainWindow || !part.isMainWindowOnly) && <Part key={index} />,
  );
}
