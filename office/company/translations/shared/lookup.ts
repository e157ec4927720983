/** The pick list, the keypad and the scanner. */
export default `
Lookup|Auswahl
Top|Oben
Selected|Ausgewählt
There is nothing to choose from.|Es steht nichts zur Auswahl.
No matching locations found.|Keine passenden Lagerplätze gefunden.
Numpad|Ziffernblock
Value|Wert
Step up|Erhöhen
Step down|Verringern
Change sign|Vorzeichen wechseln
Select Date|Datum wählen
Scan Barcode|Barcode scannen
Switch Camera|Kamera wechseln
Hold the barcode inside the frame.|Barcode in den Rahmen halten.
Scan the barcode with your scanner now.|Jetzt den Barcode mit dem Scanner lesen.
Scan not used: please wait for the answer to the one before.|Scan nicht verwendet: Bitte die Antwort auf den vorigen abwarten.
Scan not used: nothing here takes barcodes now.|Scan nicht verwendet: Hier wird gerade kein Barcode erwartet.
Last scan: %1|Zuletzt gescannt: %1
Barcode Failed|Barcode nicht gelesen
Scanning failed: %1|Scannen fehlgeschlagen: %1
Tavu may not use the camera. Allow it in the settings of the device or browser, then try again.|Tavu darf die Kamera nicht benutzen. Erlauben Sie es in den Einstellungen des Geräts oder Browsers und versuchen Sie es noch einmal.
No camera was found. Use a barcode scanner, or type the code.|Es wurde keine Kamera gefunden. Nehmen Sie einen Scanner oder tippen Sie den Code ein.
The camera is in use. Close the other app that has it, then try again.|Die Kamera ist belegt. Schließen Sie die andere App und versuchen Sie es noch einmal.
If the location that you are looking for is not in display, try narrowing your search by entering the location code in part or full.|Fehlt der gesuchte Lagerplatz, geben Sie seinen Code ganz oder zum Teil ein.
Are you sure you want to proceed? This might take a long time.|Wirklich fortfahren? Das kann lange dauern.
Blank Location Search is disabled. Please enter more than %1 characters.|Die Suche ohne Eingabe ist abgeschaltet. Bitte geben Sie mehr als %1 Zeichen ein.
Choose Location|Lagerplatz wählen
The office could not confirm this location. Please try again.|Das Büro konnte diesen Lagerplatz nicht bestätigen. Bitte versuchen Sie es noch einmal.
`;
