/**
 * What the firebase client needs of a browser's XMLHttpRequest. Node has none; with this the client takes
 * the same way in tests as in a page.
 */
class XhrOverFetch {
  readyState = 0;
  status = 0;
  statusText = '';
  responseText = '';
  responseType = '';
  withCredentials = false;
  timeout = 0;
  onreadystatechange: (() => void) | null = null;

  private method = 'GET';
  private url = '';
  private readonly headers = new Headers();
  private answered = new Headers();
  private readonly controller = new AbortController();

  get response(): string {
    return this.responseText;
  }

  open(method: string, url: string): void {
    this.method = method;
    this.url = url;
    this.enter(1);
  }

  setRequestHeader(name: string, value: string): void {
    this.headers.append(name, value);
  }

  getResponseHeader(name: string): string | null {
    return this.answered.get(name);
  }

  getAllResponseHeaders(): string {
    return [...this.answered].map(([name, value]) => `${name}: ${value}\r\n`).join('');
  }

  abort(): void {
    this.onreadystatechange = null;
    this.controller.abort();
  }

  send(body: string | null = null): void {
    this.exchange(body).catch(() => {
      // A browser tells no more of a failed connection than this.
      this.status = 0;
      this.enter(4);
    });
  }

  private async exchange(body: string | null): Promise<void> {
    const { method, headers, controller } = this;
    // Browsers overlook a body where there can be none; fetch refuses it.
    const sent = method === 'GET' ? null : body;
    const response = await fetch(this.url, { method, headers, body: sent, signal: controller.signal });
    this.status = response.status;
    this.statusText = response.statusText;
    this.answered = response.headers;
    this.enter(2);
    const decoder = new TextDecoder();
    for await (const part of response.body ?? []) {
      this.responseText += decoder.decode(part, { stream: true });
      this.enter(3);
    }
    this.enter(4);
  }

  private enter(state: number): void {
    this.readyState = state;
    this.onreadystatechange?.();
  }
}

Object.assign(globalThis, { XMLHttpRequest: XhrOverFetch });
