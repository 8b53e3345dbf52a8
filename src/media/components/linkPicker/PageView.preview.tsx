export { PageView } from './PageView.web';
