// Parses documents in a worker, so that a long one never blocks the app.
import 'pdfjs-dist/build/pdf.worker.min.mjs';
