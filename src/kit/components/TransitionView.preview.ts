export { atRest, TransitionView } from './TransitionView.web';
