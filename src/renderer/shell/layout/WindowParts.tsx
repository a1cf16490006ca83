import { useClient } from '../../client/useClient.tsx';
import type { WindowPart } from '../../platform/windowPart.ts';

const parts = Object.values(
  import.meta.glob<readonly WindowPart[]>('../../*/windowParts.ts', { eager: true, import: 'windowParts' }),
).flat();

/** What the features' `windowParts.ts` bring to one place of the window. */
export function WindowParts({ place }: Pick<WindowPart, 'place'>) {
  const isMainWindow = useClient().desktop.popoutAgentId === null;
  return parts.map(
    ({ Part, ...part }, index) =>
      part.place === place && (isMainWindow || !part.isMainWindowOnly) && <Part key={index} />,
  );
}
