export { CodeHostOfferEntry as default } from '../../../listeners/CodeHostOfferEntry.tsx';
