export { EmailOfferEntry as default } from '../../../native/NativeOfferEntry.tsx';
