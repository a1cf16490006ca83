export { ListenerOfferEntry as default } from '../../../listeners/ListenerOfferEntry.tsx';
