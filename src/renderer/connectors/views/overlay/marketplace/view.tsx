export { MarketplaceRoute as default } from '../../../marketplace/MarketplaceRoute.tsx';
