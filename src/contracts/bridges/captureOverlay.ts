import { type EdgeDeclaration, rpcMethod } from '../../foundation/edge/declaration.ts';
import { nonEmptyText, number } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';
import { telemetryReportArgs } from '../host/telemetry/reportArgs.ts';
import { pageFailureReport } from '../host/telemetry/reports/conversations.ts';

const rect = rpcObject({ x: number, y: number, width: number, height: number });

export interface PickTarget {
  id: string;
  /** The name of the application that it belongs to. */
  owner: string;
  /** On the screen. */
  bounds: Checked<typeof rect>;
}

export interface PickOffer {
  targets: PickTarget[];
  tint: string;
  /** Where the overlay stands on the screen. */
  origin: { x: number; y: number };
  /** Drawn by overlays that nothing can be seen through. */
  pictureUrl: string | null;
  isDark: boolean;
  language: string;
}

/** Rectangles are those of the screen. */
const pickResult = rpcVariants('kind', {
  cancelled: {},
  window: { id: nonEmptyText },
  rect: { rect },
});
export type PickResult = Checked<typeof pickResult>;

const methods = {
  readOffer: rpcMethod<PickOffer>().noArgs,
  /** Only now is there anything to be seen. */
  noteDrawn: rpcMethod().noArgs,
  pick: rpcMethod().args({ result: pickResult }),
  /** For crash reports, since this page has no other way to the host. */
  reportFailure: rpcMethod().args(telemetryReportArgs(pageFailureReport)),
};

/** Between the host and the page on which the user picks what shall be captured. */
export const captureEdge: EdgeDeclaration<typeof methods> = {
  edge: 'desktop-capture',
  methods,
  hasEvents: false,
};
