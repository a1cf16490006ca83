import type { Clock } from '../../../foundation/clock.ts';
import { SidebarSectionsModel } from '../../../foundation/model/bots/sidebarSections.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { createBackoffReader } from '../reads/backoffReader.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { createSerialQueue, type SerialQueue } from '../serialQueue.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import {
  applyEdits,
  createSectionCommands,
  type SectionCommands,
  type SectionEdit,
  type Sections,
} from './sectionEdits.ts';
import { createSectionsSlice } from './sectionsSlice.ts';

export interface SidebarSectionsStore {
  /** Null until there is a list. */
  sections: CellView<Sections | null>;
  commands: SectionCommands;
  /**
   * Until the returned function is called, edits that can't be saved stay on screen. Otherwise the field in which a new
   * section's name is being typed would vanish under the user's hands.
   */
  holdEdits(): () => void;
  /** Why the last edits were taken back. `retry` makes them again. */
  saveFailure: CellView<{ error: unknown } | null>;
  retry(): void;
  loadFromBox(): void;
  noteBoxAsleep(isAsleep: boolean): void;
  restore(slot: string | null): Promise<void>;
  reset(): void;
  dispose(): void;
}

export interface SidebarSectionsDeps {
  desktop: Pick<DesktopClient, 'getHostSidebarSections' | 'setHostSidebarSections'>;
  registry: SliceRegistry;
  clock: Clock;
}

interface AccountSections {
  slot: string;
  /** Reads and saves take turns, so that no answer is older than the one before. */
  queue: SerialQueue;
  /** What the host said last, in this run or an earlier one. */
  saved: Sections | null;
  read: 'never' | 'queued' | 'under-way' | 'failed' | 'done';
  unsaved: SectionEdit[];
  takenBack: SectionEdit[];
}

const warn = (error: unknown) => captureError(error, { area: 'sidebar-sections', level: 'warning' });

/** Shows the saved list with the unsaved edits laid over it, and saves those with the list that they were made on. */
export function createSidebarSectionsStore({
  desktop,
  registry,
  clock,
}: SidebarSectionsDeps): SidebarSectionsStore {
  const slice = createSectionsSlice(registry);
  const sections = createCell<Sections | null>(null, { name: 'sidebar-sections' });
  const saveFailure = createCell<{ error: unknown } | null>(null, { name: 'sidebar-sections-failure' });
  let account: AccountSections | null = null;
  let isBoxAsleep = false;
  let released: Promise<void> | null = null;

  const rereader = createBackoffReader({
    name: 'sidebar-sections-reread',
    clock,
    facts() {
      const isInFlight = account?.read === 'queued' || account?.read === 'under-way';
      return { isStale: isInFlight || account?.read === 'failed', isInFlight };
    },
    isOnline: () => !isBoxAsleep,
    retry: loadFromBox,
  });

  const publish = ({ saved, unsaved }: AccountSections) =>
    sections.set(unsaved.length > 0 ? applyEdits(saved ?? [], unsaved) : saved);
  const keep = (own: AccountSections, list: Sections) => {
    if (own !== account) return;
    own.saved = SidebarSectionsModel.normalize(list);
    slice.write(own.saved);
    publish(own);
  };
  const listOf = async ({ slot }: AccountSections): Promise<Sections> =>
    SidebarSectionsModel.normalize((await desktop.getHostSidebarSections({ accountSlot: slot })) ?? []);
  const read = async (own: AccountSections) => keep(own, await listOf(own));

  function loadFromBox() {
    const own = account;
    if (!own || own.read === 'queued') return;
    own.read = 'queued';
    own.queue.post(async () => {
      if (own !== account) return;
      own.read = 'under-way';
      const outcome = await read(own).then(() => 'done' as const, warn);
      if (own.read === 'under-way') own.read = outcome ?? 'failed';
      rereader.evaluate();
    });
  }

  async function save(own: AccountSections) {
    try {
      // Without a list to begin from, the save would replace the one that the user has.
      if (own.saved === null && own.unsaved.length > 0) await read(own);
      const { saved: base, unsaved } = own;
      const edits = [...unsaved];
      if (own !== account || base === null || edits.length === 0) return;
      const stored = await withLostWriteCheck<Sections>(
        desktop.setHostSidebarSections({
          sections: SidebarSectionsModel.withoutFolds(applyEdits(base, edits)),
          base: SidebarSectionsModel.withoutFolds(base),
          accountSlot: own.slot,
        }),
        () => listOf(own),
        (list) => SidebarSectionsModel.areEqual(list, applyEdits(list, edits)),
      );
      if (own !== account) return;
      unsaved.splice(0, edits.length);
      own.takenBack = [];
      keep(own, stored);
      saveFailure.set(null);
    } catch (error) {
      warn(error);
      await released;
      if (own !== account) return;
      // Later edits may build on the refused one.
      own.takenBack.push(...own.unsaved.splice(0));
      publish(own);
      saveFailure.set({ error });
    }
  }

  const submit = (...edits: SectionEdit[]) => {
    const own = account;
    if (!own) return;
    own.unsaved.push(...edits);
    publish(own);
    own.queue.post(() => save(own));
  };
  const reset = () => {
    account = null;
    slice.reset();
    sections.set(null);
    saveFailure.set(null);
    rereader.evaluate();
  };

  return {
    sections,
    commands: createSectionCommands(submit),
    holdEdits() {
      const { promise, resolve } = Promise.withResolvers<void>();
      released = promise;
      return resolve;
    },
    saveFailure,
    retry() {
      saveFailure.set(null);
      submit(...(account?.takenBack.splice(0) ?? []));
    },
    loadFromBox,
    noteBoxAsleep(isAsleep) {
      isBoxAsleep = isAsleep;
      rereader.evaluate();
    },
    async restore(slot) {
      if (slot === null) return;
      const queue = createSerialQueue('sidebar-sections');
      const own: AccountSections = { slot, queue, saved: null, read: 'never', unsaved: [], takenBack: [] };
      account = own;
      const stored = await slice.restore(slot);
      own.saved ??= stored;
      if (own === account) publish(own);
    },
    reset,
    dispose() {
      rereader.dispose();
      reset();
      slice.dispose();
    },
  };
}
