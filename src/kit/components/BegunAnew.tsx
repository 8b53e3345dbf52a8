import { Component, Fragment, type ReactNode } from 'react';
import { report } from '@/report';
import { Ntrans } from '@/translations/Ntrans';
import { showInAppAlert } from '../models/showBanner';

/** What fails again so soon will go on failing. */
const AT_ONCE_MS = 2000;

interface BegunAnewState {
  round: number;
  hasFailed: boolean;
}

/**
 * Stands around sheets that lie over all pages. One that shows what can't be drawn closes, takes no page with it, and
 * is there again for the next thing.
 */
export class BegunAnew extends Component<{ children: ReactNode }, BegunAnewState> {
  state: BegunAnewState = { round: 0, hasFailed: false };
  failedAt = Number.NEGATIVE_INFINITY;

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    report(error, 'drawing a sheet');
    const now = performance.now();
    const isAgain = now - this.failedAt < AT_ONCE_MS;
    this.failedAt = now;
    if (isAgain) return;
    void showInAppAlert(Ntrans.getT(Ntrans.getAll().cant_be_shown));
    this.setState(({ round }) => ({ round: round + 1, hasFailed: false }));
  }

  override render() {
    return this.state.hasFailed ? null : <Fragment key={this.state.round}>{this.props.children}</Fragment>;
  }
}
