import type { OfferToBridge } from '../../desktop-runtime/contract/guests.ts';
import { pageOperations } from './in-page/operations.ts';

/** Runs in the own world of each page of the box, before the page's first script. */
declare const offer: OfferToBridge;

offer(pageOperations);
