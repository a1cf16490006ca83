import type { PaletteCommand, UseCommands } from '../../client/paletteCommand.ts';

const found = import.meta.glob(['../../*/commands.ts', '../*/commands.ts'], { eager: true }) as Record<
  string,
  { useCommands: UseCommands }
>;
const hooks = Object.values(found).map(({ useCommands }) => useCommands);

/** What every `commands.ts` brings. The list of hooks is fixed at build time, so their order never changes. */
export const useFeatureCommands = (): PaletteCommand[] => hooks.flatMap((hook) => hook());
