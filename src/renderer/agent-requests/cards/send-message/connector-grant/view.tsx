export { ConnectorGrantEntry as default } from '../../../connector-grant/ConnectorGrantCard.tsx';
