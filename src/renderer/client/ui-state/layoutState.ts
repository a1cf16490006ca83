import type { AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import {
  INFO_PANE_WIDTH,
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
export function createLayoutState({ record, change }: RecordSlice<LayoutRecord>) {
  const field = <Name extends keyof LayoutRecord>(name: Name) => viewOf(record, (layout) => layout[name]);
  const changeInfoPane = (fields: Partial<InfoPaneLayout>) =>
    change({ infoPane: { ...record.get().infoPane, ...fields } });
  return {
    sidebarLayout: field('sidebar'),
    easySidebarChoice: field('easySidebarChoice'),
    isSidebarUnreadOnly: field('isSidebarUnreadOnly'),
    infoPaneLayout: field('infoPane'),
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
    setInfoPaneOpen: (isOpen: boolean) => changeInfoPane({ isOpen }),
    /** Opens it to show something, so at least at the width that its contents are made for. */
    revealInfoPane() {
      const { isOpen, width } = record.get().infoPane;
      if (!isOpen) changeInfoPane({ isOpen: true, width: Math.max(width, INFO_PANE_WIDTH.usual) });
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
