// Reads documents beside the app, so that a long one never holds up a tap.
import 'pdfjs-dist/build/pdf.worker.min.mjs';
