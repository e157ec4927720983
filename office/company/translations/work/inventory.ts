/**
 * Provides the German for recording household goods by room and destination, with the filters,
 * sorting, numbering and colours that go with them. Estimated and actual lists are told apart
 * throughout as "Soll" and "Ist". Several English texts share one German text, such as "No Dest"
 * and "No Destination", so the German cannot be turned back into a single English entry. A
 * placeholder may move within the sentence: with "Tisch", the undo text becomes "Tisch wurde
 * wieder entfernt". The number limit of 9999 is spelled out in the English and again in the
 * German, and its two backslash-n marks split the message into three parts while the entry itself
 * stays on one source line.
 */
export default `
Estimated Inventory|Umzugsgut (Soll)
Actual Inventory|Umzugsgut (Ist)
Asset Management|Bestandsverwaltung
Add Inventory|Umzugsgut erfassen
Add Assets|Bestand erfassen
Estimated|Soll
Actual|Ist
Act|Ist
All Dests|Alle Ziele
All Rooms|Alle Räume
Blank Dest|Ohne Ziel
Blank Room|Ohne Raum
Dest|Ziel
Dests|Ziele
Rooms|Räume
No Room|Kein Raum
Current Room|Dieser Raum
No Dest|Kein Ziel
No Destination|Kein Ziel
No Room or Destination|Kein Raum, kein Ziel
You have not selected a Room. Are you sure you want to continue to add items?|Sie haben keinen Raum gewählt. Trotzdem weiter erfassen?
You have not selected a Destination. Are you sure you want to continue to add items?|Sie haben kein Ziel gewählt. Trotzdem weiter erfassen?
You have not selected a Room or Destination. Are you sure you want to continue to add items?|Sie haben weder Raum noch Ziel gewählt. Trotzdem weiter erfassen?
Continue|Weiter
Select|Wählen
Select %1|%1 auswählen
Select Room & Destination|Raum und Ziel wählen
Rename|Umbenennen
Save & Close|Übernehmen
Denotes Custom Room|Eigener Raum
Add Defaults?|Übliche Möbel erfassen?
This Room has default inventory assigned. Would you like to add this inventory now?|Zu diesem Raum gehören übliche Möbel. Sollen sie jetzt erfasst werden?
Defaults Loaded|Möbel erfasst
Default Furniture loaded.|Die üblichen Möbel wurden erfasst.
Filter OFF|Nicht filtern
Filter Rooms|Nach Raum filtern
Filter Destinations|Nach Ziel filtern
Filter ALL|Nach Raum und Ziel filtern
OFF|Aus
ALL|Alle
Sort &|Sortieren
Group|Gruppe
Group by None|Nicht gruppieren
Group by Destination|Nach Ziel gruppieren
Group by Room|Nach Raum gruppieren
Sort by Default|Übliche Reihenfolge
Sort by Added (Asc)|Älteste zuerst
Sort by Added (Desc)|Neueste zuerst
Sort by Number (Asc)|Nummern aufsteigend
Sort by Number (Desc)|Nummern absteigend
Sort by Description|Nach Beschreibung
Sort by Room|Nach Raum
Edit Selected|Auswahl bearbeiten
Copy|Kopieren
Split|Teilen
Special|Besonders
Restore|Wiederherstellen
Scan|Scannen
Checklist|Checkliste
None|Keine
Furniture|Möbel
Furniture Group|Möbelgruppe
Pkg|Verp.
Veh|Fahrz.
New Item|Neues Stück
New Product|Neues Produkt
Undo|Rückgängig
Add of %1 Undone|%1 wurde wieder entfernt
%1 stays: it has been worked with since.|%1 bleibt: Seitdem wurde daran gearbeitet.
Contents|Inhalt
No Inventory Items match the current search criteria|Zu dieser Auswahl ist nichts erfasst
The catalogue has nothing of this kind.|Dazu steht nichts im Katalog.
This job has no addresses yet.|Dieser Auftrag hat noch keine Adressen.
Numbers|Nummern
Numbering|nummerieren
Start Numbers|Erste Nummern
Auto Numbering|Automatisch nummerieren
Item Number|Nummer
Number Too Large|Nummer zu groß
Barcode %1 is already in use.|Der Barcode %1 ist schon vergeben.
Barcodes must be a number.|Ein Barcode muss eine Zahl sein.
Total|Gesamt
Items|Stück
All Items|Alles
By Destination|Nach Ziel
By Room|Nach Raum
Sync Inventory|Umzugsgut senden
Do you want to jump to the sync screen now?|Jetzt zum Abgleich wechseln?
Job Not Synced|Auftrag nicht abgeglichen
An error occurred whilst syncing. This job has not updated in Brantlow.|Beim Abgleich ist ein Fehler aufgetreten. Der Auftrag wurde in Brantlow nicht geändert.
The maximum number is 9999.\\nBrantlow cannot handle numbers greater than 9999.\\nPlease change the number, the room, or the destination to continue.|Die höchste Nummer ist 9999.\\nGrößere kann Brantlow nicht verarbeiten.\\nBitte ändern Sie Nummer, Raum oder Ziel.
You must sync this job with Brantlow before running the checklist|Gleichen Sie diesen Auftrag mit Brantlow ab, bevor Sie die Checkliste öffnen
No Inventory Item Selected|Kein Stück ausgewählt
You need to select an item before you can delete it.|Wählen Sie zuerst das Stück, das Sie löschen möchten.
Unnamed Item|Stück ohne Namen
Destinations|Ziele
Sea Freight|Seefracht
Air Freight|Luftfracht
Store|Lager
Not Going|Bleibt hier
Residence|Wohnung
Optional|Wahlweise
Office|Büro
Linked|Verknüpft
Red|Rot
White|Weiß
Green|Grün
Aqua|Türkis
Plum|Pflaume
Gainsboro|Hellgrau
Gray|Grau
`;
