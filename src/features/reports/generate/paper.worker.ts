/*
 * Answers a message with the finished PDF or with an error text. It loads the typefaces and the
 * logo, registers the fonts and only then prints the sheets and attachments.
 */
import '../../../core/helpers/array-functions';
import type { Attachment } from '../print/attachments';
import type { Sheet } from '../print/blocks';
import { print, useFonts } from '../print/paper';

/** Lays out the pages beside the app, so that a long report never holds up a tap. */
export interface PrintRequest {
  sheets: readonly Sheet[];
  attachments: readonly Attachment[];
  time: string;
  /** Where the app's assets are. */
  base: string;
}
export type PrintReply = { bytes: Uint8Array } | { error: string };

async function asset(path: string, base: string) {
  // Resolved against `base`: /app/ gives /app/assets/images/report-logo.png. Without the slash at
  // its end, the last part of the base would be replaced.
  const reply = await fetch(new URL(`assets/${path}`, base));
  if (!reply.ok) throw new Error('The typeface of reports could not be loaded.');
  return new Uint8Array(await reply.arrayBuffer());
}

addEventListener('message', async ({ data }: MessageEvent<PrintRequest>) => {
  const send = postMessage as (reply: PrintReply, transfer?: Transferable[]) => void;
  try {
    const { sheets, attachments, time, base } = data;
    const [normal, bold, logo] = await Promise.all([
      asset('fonts/400Regular/Inter_400Regular.ttf', base),
      asset('fonts/600SemiBold/Inter_600SemiBold.ttf', base),
      asset('images/report-logo.png', base),
    ]);
    useFonts({ normal, bold });
    const bytes = await print(sheets, { time, logo, attachments });
    // Moves the buffer to the app instead of copying it, so it can't be used here afterwards.
    send({ bytes }, [bytes.buffer as ArrayBuffer]);
  } catch (error) {
    send({ error: (error as Error).message });
  }
});
