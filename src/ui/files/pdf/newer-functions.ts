import { addMissing } from '../../../core/helpers/add-missing';

/**
 * Adds what the PDF library uses but the oldest supported browsers lack: its own build for older browsers starts at
 * Chrome 125. Import it before the library.
 */
addMissing(Promise, {
  withResolvers<Value>() {
    let resolve!: (value: Value) => void;
    let reject!: (reason: unknown) => void;
    const promise = new Promise<Value>((...both) => ([resolve, reject] = both));
    return { promise, resolve, reject };
  },
});
addMissing(ArrayBuffer.prototype, {
  transferToFixedLength(this: ArrayBuffer, length = this.byteLength) {
    const copy = new Uint8Array(length);
    copy.set(new Uint8Array(this, 0, Math.min(length, this.byteLength)));
    return copy.buffer;
  },
});
for (const { prototype } of [Response, Blob])
  addMissing(prototype, {
    async bytes(this: Response | Blob) {
      return new Uint8Array(await this.arrayBuffer());
    },
  });
