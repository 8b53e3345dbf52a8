export { TransitionView } from './TransitionView.web';
