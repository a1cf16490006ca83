import type { AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import { INFO_PANE_WIDTH } from './columnWidths.ts';
import {
  type InfoPaneLayout,
  infoPaneWidthOf,
  type LayoutRecord,
  sidebarWidthOf,
  type TasksPlacement,
  type TemperatureScale,
} from './layoutRecord.ts';
import type { RecordSlice } from './recordSlice.ts';
import type { EasySidebarChoice, SidebarLayout } from './sidebarMode.ts';

/** The cells and commands over this computer's layout. */
export function createLayoutState({ record, change }: RecordSlice<LayoutRecord>, isPopout: boolean) {
  const field = <Name extends keyof LayoutRecord>(name: Name) => viewOf(record, (layout) => layout[name]);
  const changeInfoPane = (fields: Partial<InfoPaneLayout>) =>
    change(({ infoPane }) => ({ infoPane: { ...infoPane, ...fields } }));
  /** Whether the info pane is open for now. Null where it has room of its own: there, the remembered layout counts. */
  const passingPane = createCell<boolean | null>(isPopout ? false : null, { name: 'passing-info-pane' });
  const infoPaneLayout = deriveCell([record, passingPane], (): InfoPaneLayout => {
    const stored = record.get().infoPane;
    return { ...stored, isOpen: passingPane.get() ?? stored.isOpen };
  }).snapshots;
  const setInfoPaneOpen = (isOpen: boolean) =>
    passingPane.get() === null ? changeInfoPane({ isOpen }) : passingPane.set(isOpen);
  return {
    sidebarLayout: field('sidebar'),
    easySidebarChoice: field('easySidebarChoice'),
    isSidebarUnreadOnly: field('isSidebarUnreadOnly'),
    infoPaneLayout,
    infoPaneOverviewTab: viewOf(record, ({ infoPane }) => infoPane.overviewTab),
    isThreadSideBySideOptIn: field('isThreadSideBySideOptIn'),
    threadSideBySideWidth: field('threadSideBySideWidth'),
    tasksPlacement: field('tasksPlacement'),
    isTasksPeekOn: field('isTasksPeekOn'),
    isImageEditBatched: field('isImageEditBatched'),
    temperatureScale: field('temperatureScale'),

    setSidebarLayout: ({ expandedWidth, isCollapsed }: SidebarLayout) =>
      change({ sidebar: { expandedWidth: sidebarWidthOf(expandedWidth), isCollapsed } }),
    setEasySidebarChoice: (easySidebarChoice: EasySidebarChoice) => change({ easySidebarChoice }),
    setSidebarUnreadOnly: (isSidebarUnreadOnly: boolean) => change({ isSidebarUnreadOnly }),
    setInfoPaneOpen,
    /** Over the chat it is closed at first, as it is in a chat's own window. What is in use stays open. */
    placeInfoPane(isOverChat: boolean, isInUse = false) {
      const staysOpen = isInUse && infoPaneLayout.get().isOpen;
      passingPane.set(isOverChat || isPopout ? staysOpen : null);
      if (staysOpen) setInfoPaneOpen(true);
    },
    /** Closes the pane where it covers the chat, for a user who goes on there. */
    clearChat: () => passingPane.update((isOpen) => isOpen && false),
    /** Opens it to show something, so at least at the width that its contents are made for. */
    revealInfoPane() {
      const { isOpen, width } = infoPaneLayout.get();
      if (isOpen) return;
      changeInfoPane({ width: Math.max(width, INFO_PANE_WIDTH.usual) });
      setInfoPaneOpen(true);
    },
    setInfoPaneWidth: (width: number) => changeInfoPane({ width: infoPaneWidthOf(width) }),
    setInfoPaneOverviewTab: (overviewTab: AgentPaneTab) => changeInfoPane({ overviewTab }),
    setThreadSideBySideOptIn: (isThreadSideBySideOptIn: boolean) => change({ isThreadSideBySideOptIn }),
    setThreadSideBySideWidth: (threadSideBySideWidth: number | null) => change({ threadSideBySideWidth }),
    setTasksPlacement: (tasksPlacement: TasksPlacement) => change({ tasksPlacement }),
    setTasksPeekOn: (isTasksPeekOn: boolean) => change({ isTasksPeekOn }),
    setImageEditBatched: (isImageEditBatched: boolean) => change({ isImageEditBatched }),
    setTemperatureScale: (temperatureScale: TemperatureScale) => change({ temperatureScale }),
  };
}
