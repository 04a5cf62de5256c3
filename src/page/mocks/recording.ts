import { MocksPersister } from '#shared/page/mocks-persister.ts';
import { simpleStringHash } from '#shared/utils/hash.ts';
import type { PageRequest } from '#shell/page/fetch.ts';
import { type Archive, createPlayer, createRecorder, toArchive } from './archive.ts';
import { RequestLayer } from './layer.ts';

/** Two names never share a file, whatever signs they differ in. */
const recordingId = (name: string) => `${name.replace(/[^\p{L}\d]+/gu, '-').slice(0, 60)}-${simpleStringHash(name)}`;

/** The layer that records what passes, plays a recording back, or only lets drivers answer. */
export class RecordingMocks extends RequestLayer {
  #finish: (() => Promise<void>) | undefined;

  async init(testId: string, recordMock: boolean, useMock: boolean) {
    if (this.isStarted) return;
    const persister = new MocksPersister<Archive>();
    const id = recordingId(testId);
    const recorder = createRecorder();
    let playing: Promise<ReturnType<typeof createPlayer>> | undefined;
    const play = async (request: PageRequest) => {
      playing ??= persister.find(id).then((archive) => createPlayer(archive ?? toArchive([])));
      return (await playing)(request);
    };
    this.start((request, next) => {
      if (request.headers.get('content-type')?.includes('text/plain')) request.headers.delete('content-type');
      if (useMock) return play(request);
      return recordMock ? recorder.send(request, next) : next(request);
    });
    if (recordMock && !useMock) this.#finish = () => persister.save(id, toArchive(recorder.entries));
  }

  async stop() {
    this.end();
    await this.#finish?.();
  }
}
