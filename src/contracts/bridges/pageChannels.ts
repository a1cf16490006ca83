/** What a page of the app and the host say to each other besides the calls of the main edge. */

/** Answered at once, while the page's first script waits. */
export const BOOT_SNAPSHOT_CHANNEL = 'tamb:boot-snapshot-sync';
export const ZOOM_FACTOR_CHANNEL = 'tamb:zoom-factor-sync';

/** The page's own code runs. */
export const RENDERER_ALIVE_CHANNEL = 'tamb:renderer-alive';
/** The page has painted its first screen. */
export const RENDERER_BOOT_GATE_LANDED_CHANNEL = 'tamb:renderer-boot-gate-landed';

/** The page tells what went wrong in it. */
export const FAULT_CHANNEL = 'tamb:fault';

/** A page that is traced asks for a port for its traces. */
export const RENDER_TRACE_PORT_REQUEST_CHANNEL = 'tamb:render-trace-port-request';
export const RENDER_TRACE_PORT_CHANNEL = 'tamb:render-trace-port';

export const COORDINATOR_PORT_REQUEST_CHANNEL = 'tamb:coordinator-port-request';
/** Brings one port, and the account slot that it serves. */
export const COORDINATOR_PORT_CHANNEL = 'tamb:coordinator-port';

/** The page asks for a guest page, and hears of it; see `guestLine.ts`. */
export const GUEST_REQUEST_CHANNEL = 'tamb:guest-request';
export const GUEST_EVENT_CHANNEL = 'tamb:guest-event';

/** The page hears which content frame it has lost, and how; see `frameLoss.ts`. */
export const CONTENT_FRAME_LOST_CHANNEL = 'tamb:content-frame-lost';
/** The user has asked for the menu on words in a content frame; see `frameMenu.ts`. */
export const CONTENT_FRAME_MENU_CHANNEL = 'tamb:content-frame-menu';

/** A guest page tells of a button that means back or forward. */
export const GUEST_HISTORY_INPUT_CHANNEL = 'tamb:guest-history-input';
