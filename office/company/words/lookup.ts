/** The pick list, the keypad and the scanner: English, German. */
export default `
Lookup|Auswahl
Look up %1|%1 auswählen
Top|Oben
Selected|Ausgewählt
There is nothing to choose from.|Es steht nichts zur Auswahl.
Refresh Codes|Codes aktualisieren
No matching locations found.|Keine passenden Lagerplätze gefunden.
Numpad|Ziffernblock
Value|Wert
Step up|Erhöhen
Step down|Verringern
Change sign|Vorzeichen wechseln
Select Date|Datum wählen
Search Options|Suchoptionen
Scan Barcode|Barcode scannen
Switch Camera|Kamera wechseln
Hold the barcode inside the frame.|Barcode in den Rahmen halten.
Scan the barcode with your scanner now.|Jetzt den Barcode mit dem Scanner lesen.
Last scan: %1|Zuletzt gescannt: %1
Barcode Failed|Barcode nicht gelesen
Scanning failed: %1|Scannen fehlgeschlagen: %1
`;
