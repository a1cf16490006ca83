import { type SidebarSection, SidebarSectionsModel } from '../../../foundation/model/bots/sidebarSections.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createPersistedSlice, type PersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

type Sections = readonly SidebarSection[];

/** The sidebar's sections as they were last seen, to be shown before the box answers. */
export function createSectionsSlice(registry: SliceRegistry): PersistedSlice<Sections> {
  const slice = createPersistedSlice({ registry, slice: 'sidebar-sections', parse });
  let storedText: string | null = null;
  return {
    async restore(slot) {
      const stored = await slice.restore(slot);
      if (stored) storedText = JSON.stringify(stored);
      return stored?.sections ?? null;
    },
    write(sections) {
      const text = JSON.stringify({ sections });
      if (text === storedText) return;
      storedText = text;
      slice.write({ sections });
    },
    clear() {
      if (storedText === null) return;
      storedText = null;
      slice.clear();
    },
    reset() {
      storedText = null;
      slice.reset();
    },
    dispose: slice.dispose,
  };
}

const parse = (value: unknown): { sections: Sections } | null =>
  isUnknownRecord(value) && Array.isArray(value.sections)
    ? { sections: SidebarSectionsModel.parse(value.sections) }
    : null;
