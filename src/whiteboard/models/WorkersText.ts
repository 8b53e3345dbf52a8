import type firebase from 'firebase/compat/app';
import { auth } from '@/data/backend';
import { connection } from '@/data/connection';
import type { Stop } from '@/device/types';
import { report } from '@/report';
import type { BoardNews } from '../rules/boardNews';
import type { BoardText, HearText, Replaced } from './BoardText';

export type ToWorker =
  | { kind: 'open'; root: string; path: string }
  | { kind: 'token'; token: string | null }
  | { kind: 'replace'; id: number; known: string | null; next: string }
  | { kind: 'reconnect' };

export type FromWorker =
  /** The first one without news: the page knows it already. */
  | { kind: 'text'; text: string | null; news?: BoardNews }
  | { kind: 'refused' }
  | { kind: 'replaced'; id: number; answer: Replaced }
  | { kind: 'failed'; id: number; reason: string };

interface Request {
  resolve: (answer: Replaced) => void;
  reject: (error: Error) => void;
}

interface WorkersTextOptions {
  /** Once it knows what is stored. Without a worker it never does. */
  onReady: (text: BoardText) => void;
  /** It can't go on. */
  onLost: () => void;
}

/** The stored text of a board by way of a worker. */
export class WorkersText implements BoardText {
  private readonly worker = new Worker(new URL('./boardWorker', window.location.href));
  private readonly requests = new Map<number, Request>();
  private readonly stops: Stop[];
  private text: string | null | undefined;
  private hear: HearText = () => {};
  private onRefused = () => {};
  private count = 0;
  private isOpen = false;
  private isClosing = false;

  constructor(
    place: firebase.database.Reference,
    private readonly options: WorkersTextOptions,
  ) {
    this.worker.onmessage = ({ data }: MessageEvent<FromWorker>) => this.read(data);
    this.worker.onerror = (event) => this.lose(event);
    this.stops = [
      auth().onIdTokenChanged(async (user) => {
        this.send({ kind: 'token', token: (await user?.getIdToken()) ?? null });
        if (!this.isOpen) this.open(place);
      }),
      connection.subscribe(() => connection.isLost() || this.send({ kind: 'reconnect' })),
    ];
  }

  /** With a token: nobody else may read it. */
  private open(place: firebase.database.Reference): void {
    this.isOpen = true;
    this.send({ kind: 'open', root: `${place.root}`, path: decodeURIComponent(new URL(`${place}`).pathname) });
  }

  follow(hear: HearText, onRefused: () => void): Stop {
    Object.assign(this, { hear, onRefused });
    if (this.text !== undefined) hear(this.text);
    return () => Object.assign(this, { hear: () => {}, onRefused: () => {} });
  }

  replace(known: string | null, next: string): Promise<Replaced> {
    const id = ++this.count;
    this.send({ kind: 'replace', id, known, next });
    return new Promise((resolve, reject) => this.requests.set(id, { resolve, reject }));
  }

  /** As soon as all is stored that it has been given. */
  close(): void {
    this.isClosing = true;
    this.endIfDone();
  }

  private send(message: ToWorker): void {
    this.worker.postMessage(message);
  }

  private read(message: FromWorker): void {
    if (message.kind === 'refused') this.onRefused();
    else if (message.kind === 'text') {
      const { text, news } = message;
      const since = this.text;
      this.text = text;
      if (since === undefined) this.options.onReady(this);
      else this.hear(text, news && { since, news });
    } else {
      const request = this.requests.get(message.id);
      this.requests.delete(message.id);
      if (message.kind === 'replaced') request?.resolve(message.answer);
      else request?.reject(new Error(message.reason));
      // What has changed meanwhile is sent right away.
      setTimeout(() => this.endIfDone());
    }
  }

  private endIfDone(): void {
    if (!this.isClosing || this.requests.size) return;
    for (const stop of this.stops) stop();
    this.worker.terminate();
  }

  private lose(event: ErrorEvent): void {
    report(new Error(event.message || 'No worker came'), 'saving a whiteboard beside its page');
    this.options.onLost();
    for (const { reject } of this.requests.values()) reject(new Error('disconnect'));
    this.requests.clear();
    this.close();
  }
}
