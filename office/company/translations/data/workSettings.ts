export default `
Change job details|Angaben zum Auftrag ändern
Change notes|Notizen ändern
Show internal notes|Interne Notizen anzeigen
Only add to notes|Notizen nur ergänzen
Change addresses|Adressen ändern
Hide the inventory in the summary|Übersicht ohne Umzugsgut
Status of new jobs|Status neuer Aufträge
See the crew's jobs|Aufträge des Teams sehen
Only lists of the own branch|Nur Listen der eigenen Niederlassung
Hidden parts of summaries|Verborgene Teile der Übersicht
Companies that count pieces and packs|Firmen, die Teile und Packstücke zählen
Show kinds of labour|Art des Personals anzeigen
Show hours in summaries|Stunden in der Übersicht
Only the crew of the job as packers|Nur das Team des Auftrags als Packer
Begin with|Beginnen mit
Catalogue shown at first|Katalog zu Beginn
Barcodes on items|Barcodes an Stücken
Lots and tags|Partien und Anhänger
Count on from the start number|Ab der ersten Nummer weiterzählen
Ask what is in a carton|Inhalt von Kartons erfragen
Clear the search after adding|Suche nach dem Erfassen leeren
One line for each piece|Eine Zeile je Stück
Number items automatically|Stücke automatisch nummerieren
One row of numbers for the whole job|Eine Nummernfolge je Auftrag
Ask for details when adding|Details beim Erfassen erfragen
Ask for packing when adding|Verpackung beim Erfassen erfragen
Ask for the condition when adding|Zustand beim Erfassen erfragen
Show packing|Verpackung anzeigen
Show the condition|Zustand anzeigen
Show the condition in the current room|Zustand in diesem Raum anzeigen
Show volumes|Volumen anzeigen
Special handling|Besondere Behandlung
Taking apart and putting together|Abbau und Aufbau
Quick choice of the destination|Schnelle Wahl des Ziels
Rooms beside the list|Räume neben der Liste
Usual rooms beside the list|Übliche Räume neben der Liste
Choose addresses for items|Adressen für Stücke wählen
Keep the pack method for the next item|Packart fürs nächste Stück behalten
Padding of crates (mm)|Polsterung der Kisten (mm)
Type barcodes|Barcodes eintippen
More about objects|Mehr zu Objekten
Show where items are|Ort der Stücke anzeigen
Check whole containers|Ganze Behälter abhaken
A check for each diary entry|Eine Prüfung je Termin
Several checks at once|Mehrere Prüfungen zugleich
Look only, check nothing off|Nur ansehen, nichts abhaken
Accept unknown barcodes|Unbekannte Barcodes annehmen
Ask for details when checking|Details beim Abhaken erfragen
Ask for the condition when checking|Zustand beim Abhaken erfragen
Diary and Times|Kalender und Zeiten
Show tasks|Aufgaben anzeigen
Warehouse work of nobody|Nicht zugeteilte Lagerarbeit
Add diary entries|Termine hinzufügen
Change diary entries|Termine ändern
Show the addresses of the job|Adressen des Auftrags anzeigen
Show charges|Positionen anzeigen
Show all tasks|Alle Aufgaben anzeigen
Events shown|Angezeigte Ereignisse
Steps of the times (minutes)|Schritte der Zeiten (Minuten)
Only the assigned crew|Nur das zugeteilte Team
Only the chosen entry|Nur der gewählte Termin
Texts at the start: number if the customer has none|SMS zum Beginn: Nummer, wenn der Kunde keine hat
Lantern Removals: our crew has begun its work for you at <StartTime>.|Lantern Removals: Unser Team hat um <StartTime> mit der Arbeit für Sie begonnen.
Account and Materials|Abrechnung und Material
Change charges|Positionen ändern
Change billing details|Rechnungsdaten ändern
Job types on the account|Auftragsarten in der Abrechnung
Amounts|Beträge
Hide the Show button|Taste „Anzeigen“ ausblenden
Cost options shown, by status|Angezeigte Kostenvarianten, nach Status
Only the charges of the visit|Nur die Positionen des Termins
Address of the payment portal|Adresse des Zahlungsportals
Required materials are fixed|Benötigtes Material steht fest
Charges from answers|Positionen aus Antworten
Kinds of materials|Arten von Material
Materials follow|Material richtet sich nach
Quantities that can be changed|Änderbare Mengen
Show prices|Preise anzeigen
Questions shown at first|Fragen zu Beginn
Unanswered|Offene
One By One|Einzeln
Change finished lists|Fertige Prüflisten ändern
Photos, Reports and Signatures|Fotos, Berichte und Unterschriften
Photo quality|Qualität der Fotos
Sign again|Erneut unterschreiben
Time and place on signatures|Zeit und Ort an Unterschriften
Keep signatures on the device|Unterschriften auf dem Gerät behalten
Diary numbers in reports|Terminnummern in Berichten
Plain file names|Einfache Dateinamen
Text messages|SMS
Write before sending|Vor dem Senden schreiben
Read barcodes with the camera|Barcodes mit der Kamera lesen
Large barcode button|Große Barcode-Taste
List all locations|Alle Lagerplätze auflisten
Search by the client's reference|Nach Kundenzeichen suchen
Daily|Tag
Rows in Today's Schedule|Zeilen in „Heute geplant“
Rows in Today's Tasks|Zeilen in „Heutige Aufgaben“
disabled|Aus
Status of entries cannot be set by hand|Status von Terminen nicht von Hand ändern
`;
