/** How a row sits among its neighbours. */
export interface RowAdjacency {
  isContinuedFromPrev: boolean;
  isContinuedToNext: boolean;
  isGroupStart: boolean;
  isRunStart: boolean;
  isGroupEnd: boolean;
  isEntryStart: boolean;
}
