export { VirtualCardApprovalEntry as default } from '../../../payments/approval/VirtualCardApprovalCard.tsx';
