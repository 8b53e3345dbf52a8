export { useHeight } from './useHeight.web';
