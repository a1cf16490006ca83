import { type EdgeDeclaration, rpcMethod } from '../../foundation/edge/declaration.ts';
import {
  bytes,
  choice,
  flag,
  nonEmptyText,
  number,
  text,
  wholeNumber,
} from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import type { StagingResult } from '../host/attachments.ts';
import { telemetryReportArgs } from '../host/telemetry/reportArgs.ts';
import { pageFailureReport } from '../host/telemetry/reports/conversations.ts';
import type { MarkMotion, MountableBot, PanelHistoryMessage } from '../host/desktopMount.ts';

export type ComposerSide = 'right' | 'left';
export type ReachSide = 'above' | 'below';

export interface PanelLayout {
  /** The side of the mark on which the composer opens. */
  composerSide: ComposerSide;
  /** Whole pixels above and below the mark, for what is said and for the menu. */
  roomAbovePx: number;
  roomBelowPx: number;
}

export interface MenuPlan {
  side: ReachSide;
  maxHeightPx: number;
}

export type PanelBot = Omit<MountableBot, 'userBubble' | 'photo'>;

export interface PanelView {
  /** Null: nothing is drawn. */
  mount: (PanelBot & Pick<MountableBot, 'userBubble'>) | null;
  bots: PanelBot[];
  layout: PanelLayout;
  isDark: boolean;
  language: string;
  /** What the user has written to the mounted Bot and not sent. The page needs it only when another Bot comes. */
  words: string;
}

export interface PanelTalk {
  messages: PanelHistoryMessage[];
  /** The user looks elsewhere, and would miss what has just been said. */
  isNews: boolean;
  /** Null at rest. */
  motion: MarkMotion | null;
}

export const SILENCE: PanelTalk = { messages: [], isNews: false, motion: null };

/** A part of the panel, from the mark's top left corner. */
const panelPiece = rpcObject({
  x: number,
  y: number,
  width: number,
  height: number,
  corners: choice('small', 'large'),
});
export type PanelPiece = Checked<typeof panelPiece>;

const stagedFile = rpcObject({ path: nonEmptyText, name: text, size: number });
export type StagedFile = Checked<typeof stagedFile>;

export interface PanelCapture extends StagedFile {
  /** Shown in the composer before anything is sent. */
  previewUrl: string;
}

/** `no-window`: the main window isn't in sight, and nothing else can be captured. */
export type CaptureEnd = 'attached' | 'cancelled' | 'no-window' | 'failed';

const height = wholeNumber('height', 0, 100_000);

const methods = {
  readPanel: rpcMethod<PanelView>().noArgs,
  readTalk: rpcMethod<PanelTalk>().noArgs,
  /** How far the pointer is from where the drag began. */
  movePanel: rpcMethod().args({ dx: wholeNumber('offset', -100_000), dy: wholeNumber('offset', -100_000) }),
  endPanelMove: rpcMethod().noArgs,
  /** Says where there is room for a menu of this height. Moves nothing. */
  planMenu: rpcMethod<MenuPlan>().args({ heightPx: height, side: rpcOptional(choice('above', 'below')) }),
  /** The window is as large as its pieces, and clicks beside them reach what lies below. */
  showPieces: rpcMethod().args({ pieces: rpcArray(panelPiece), takesFocus: flag }),
  /** Keeps what is in the field for the next time that this Bot is here. */
  keepWords: rpcMethod().args({ agentId: nonEmptyText, words: text }),
  /**
   * Resolves when the prompt is safe. It names its Bot, as files do: another may take that one's place on the desktop
   * before the page hears of it.
   */
  submitPrompt: rpcMethod().args({
    agentId: nonEmptyText,
    prompt: text,
    attachments: rpcOptional(rpcArray(stagedFile)),
  }),
  selectBot: rpcMethod().args({ agentId: nonEmptyText }),
  unmount: rpcMethod().noArgs,
  stagePath: rpcMethod<StagingResult>().args({ agentId: nonEmptyText, filename: text, sourcePath: text }),
  stageBytes: rpcMethod<StagingResult>().args({ agentId: nonEmptyText, filename: text, bytes }),
  discardFile: rpcMethod().args({ path: text }),
  /** What is captured comes as `file-captured`. */
  capture: rpcMethod<CaptureEnd>().noArgs,
  /** For crash reports, since this page has no other way to the host. */
  reportFailure: rpcMethod().args(telemetryReportArgs(pageFailureReport)),
};

export interface PanelEvents {
  'panel-changed': PanelView;
  'talk-changed': PanelTalk;
  'file-captured': PanelCapture;
}

/** Between the host and the page of the floating panel. */
export const panelEdge: EdgeDeclaration<typeof methods, PanelEvents> = {
  edge: 'desktop-panel',
  methods,
  hasEvents: true,
};
