export { ConnectorOfferEntry as default } from '../../../chat-card/ConnectorOfferEntry.tsx';
