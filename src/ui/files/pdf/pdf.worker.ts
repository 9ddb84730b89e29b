// Reads documents beside the app, so that a long one never holds up a tap.
import './newer-functions';
import 'pdfjs-dist/legacy/build/pdf.worker.min.mjs';
