export { PublishApprovalEntry as default } from '../../../publish/PublishApprovalCard.tsx';
