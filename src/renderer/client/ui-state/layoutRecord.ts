import { clamp } from '../../../foundation/clamp.ts';
import { AGENT_PANE_TABS, type AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { INFO_PANE_WIDTH, SIDEBAR_WIDTH } from './columnWidths.ts';
import type { RecordForm } from './recordSlice.ts';
import { type EasySidebarChoice, readEasySidebarChoice, type SidebarLayout } from './sidebarMode.ts';

const TEMPERATURE_SCALES = ['celsius', 'fahrenheit'] as const;
export type TemperatureScale = (typeof TEMPERATURE_SCALES)[number];

/** Where the Tasks control stands: beside the search, or as the sidebar's last row. */
export type TasksPlacement = 'header' | 'bottom';

export interface InfoPaneLayout {
  isOpen: boolean;
  width: number;
  /** For the Bots that have no tab of their own yet. */
  overviewTab: AgentPaneTab;
}

/** What the shell remembers for this computer, whoever is signed in. */
export interface LayoutRecord {
  sidebar: SidebarLayout;
  easySidebarChoice: EasySidebarChoice | null;
  isSidebarUnreadOnly: boolean;
  infoPane: InfoPaneLayout;
  isThreadSideBySideOptIn: boolean;
  threadSideBySideWidth: number | null;
  tasksPlacement: TasksPlacement;
  isTasksPeekOn: boolean;
  isImageEditBatched: boolean;
  temperatureScale: TemperatureScale | null;
}

const isNumber = (value: unknown): value is number => Number.isFinite(value);

export const sidebarWidthOf = (value: unknown): number =>
  clamp(isNumber(value) ? value : SIDEBAR_WIDTH.usual, SIDEBAR_WIDTH.least, SIDEBAR_WIDTH.most);

export const infoPaneWidthOf = (value: unknown): number =>
  Math.max(isNumber(value) ? value : INFO_PANE_WIDTH.usual, INFO_PANE_WIDTH.least);

function readLayout(stored: Record<string, unknown>): LayoutRecord {
  const sidebar = isUnknownRecord(stored.sidebar) ? stored.sidebar : {};
  const infoPane = isUnknownRecord(stored.infoPane) ? stored.infoPane : {};
  const { threadSideBySideWidth: threadWidth, temperatureScale } = stored;
  return {
    sidebar: {
      expandedWidth: sidebarWidthOf(sidebar.expandedWidth),
      isCollapsed: sidebar.isCollapsed === true,
    },
    easySidebarChoice: readEasySidebarChoice(stored.easySidebarChoice),
    isSidebarUnreadOnly: stored.isSidebarUnreadOnly === true,
    infoPane: {
      isOpen: infoPane.isOpen === true,
      width: infoPaneWidthOf(infoPane.width),
      overviewTab: isOneOf(AGENT_PANE_TABS, infoPane.overviewTab) ? infoPane.overviewTab : 'overview',
    },
    isThreadSideBySideOptIn: stored.isThreadSideBySideOptIn === true,
    threadSideBySideWidth: isNumber(threadWidth) && threadWidth > 0 ? threadWidth : null,
    tasksPlacement: stored.tasksPlacement === 'header' ? 'header' : 'bottom',
    isTasksPeekOn: stored.isTasksPeekOn !== false,
    isImageEditBatched: stored.isImageEditBatched === true,
    temperatureScale: isOneOf(TEMPERATURE_SCALES, temperatureScale) ? temperatureScale : null,
  };
}

const readFlatLayout = (stored: Record<string, unknown>) =>
  readLayout({
    sidebar: { expandedWidth: stored.sidebarWidth, isCollapsed: stored.sidebarCollapsed },
    infoPane: { isOpen: stored.infoPaneOpen, width: stored.infoPaneWidth },
  });

export const layoutForm: RecordForm<LayoutRecord> = {
  slice: 'shell-layout',
  read: readLayout,
  olderReaders: { 1: readFlatLayout, 2: readLayout },
  toStored: ({ sidebar, infoPane, threadSideBySideWidth, ...rest }) => ({
    ...rest,
    sidebar: { ...sidebar, expandedWidth: Math.round(sidebar.expandedWidth) },
    infoPane: { ...infoPane, width: Math.round(infoPane.width) },
    threadSideBySideWidth: threadSideBySideWidth === null ? null : Math.round(threadSideBySideWidth),
  }),
  legacyKeys: ['sidebarWidth', 'sidebarCollapsed', 'infoPaneOpen', 'infoPaneWidth', 'boxDesktopModalHeight'],
  readLegacy: (textOf) =>
    readFlatLayout({
      sidebarWidth: Number.parseInt(textOf('sidebarWidth'), 10),
      sidebarCollapsed: textOf('sidebarCollapsed') === '1',
      infoPaneOpen: textOf('infoPaneOpen') === '1',
      infoPaneWidth: Number.parseInt(textOf('infoPaneWidth'), 10),
    }),
};
