import { CardLookupsMethods } from '../../../../proto/duzaziru/v1/card_lookups_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';

/** What cards ask of the backend after they were sent. */
export const LookupService = serviceOf('duzaziru.v1.OrvoBotService', CardLookupsMethods);
