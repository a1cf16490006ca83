export { OnePasswordOfferEntry as default } from '../../../native/NativeOfferEntry.tsx';
